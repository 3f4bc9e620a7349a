import type { RichItem, RichValue, Written } from './api';

const LINE_BREAK: RichItem = { key: 'txt', val: '\n' };

/** What is laid aside while an edit is written: also a second text, when the user has made a message of another edit. */
export function layAside({ modifyInfo, aside = null, ...text }: RichValue): Written | null {
  // A new edit takes the place of the one that is there.
  const isLeft = !modifyInfo && (text.msgs.length > 0 || text.quote);
  if (!isLeft) return aside;
  if (!aside) return text;
  return {
    txt: `${aside.txt}\n${text.txt}`,
    at: [...aside.at, ...text.at],
    msgs: [...aside.msgs, LINE_BREAK, ...text.msgs],
    quote: text.quote ?? aside.quote,
  };
}

/** What the editor shows after a message or an edit has left it. */
export const afterwards = ({ aside }: RichValue): RichValue | undefined =>
  aside ? { ...aside, modifyInfo: null } : undefined;
