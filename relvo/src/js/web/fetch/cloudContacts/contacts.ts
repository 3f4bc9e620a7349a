import { changing } from '../config';

type Contact = { contactor_uid?: unknown };

const add = changing<'contactor_uid' | 'text'>({ path: 'cloud/contactor/add' });
const remove = changing<'contactor_uid'>({ path: 'cloud/contactor/remove' });

/** Asks somebody to become a contact; he reads the text. */
export const addContacts = ({ contactor_uid, text }: Contact & { text?: unknown }) =>
  add({ contactor_uid, text });

export const removeContacts = ({ contactor_uid }: Contact) => remove({ contactor_uid });
