import { ShowDom } from 'component-kit';
import { Personal } from './card';

export { Personal, type PersonalProps } from './card';

export interface PersonRequest {
  uid?: string;
  /** Opens the request to somebody who is no contact yet. */
  isAdd?: boolean;
  /** As whoever asks knows him; the card asks the server. */
  name?: string;
}

/** Opens the card of a person above everything; each call opens one of its own. */
export function showPersonal({ uid, isAdd }: PersonRequest): ShowDom {
  const root = new ShowDom();
  root.init(<Personal uid={uid} isAdd={isAdd} root={root} />);
  return root;
}
