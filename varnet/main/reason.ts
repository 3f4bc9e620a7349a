import { type Rec, record, text } from '../shared/read';

/** Why a request failed, in the server's words. */
export const reasonOf = ({ err_msg, res }: Rec): string =>
  text(err_msg) || text(record(res).err_msg) || '';
