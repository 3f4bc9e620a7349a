import { ShowDom } from 'component-kit';
import { Personal, type PersonalProps } from './card';

export { Personal, type PersonalProps } from './card';

/** Opens the card of a person above everything; each call opens one of its own. */
export function showPersonal({ uid, isAdd }: Pick<PersonalProps, 'uid' | 'isAdd'>): ShowDom {
  const root = new ShowDom();
  root.init(<Personal uid={uid} isAdd={isAdd} root={root} />);
  return root;
}
