/*
 * Draws a person by id and opens his card. Both read the page's shared userInfo map, so several
 * lists can use them without passing names along.
 */
import { observer } from 'mobx-react';
import type { ReactNode } from 'react';
import { mainState } from '../../shared/page';
import { UserAvatar } from '../../shared/widgets/user-avatar';
import { store } from '../store';
import { USER } from '../store/navigation';
import { NameOf } from '../tree';

/** Somebody as the client knows him now, not as he was when the list came. */
export const Person = observer(function Person({
  id,
  children,
}: {
  id: string;
  children?: ReactNode;
}) {
  // Somebody not in the map yet is drawn with an empty name; observer redraws him when his record
  // comes.
  const user = mainState()?.userInfo.userInfo.get(id);
  const { name = '', avatar, avatarUrl } = user ?? {};
  return (
    <>
      <UserAvatar uid={id} name={name} avatar={avatar} url={avatarUrl} />
      <NameOf id={id} name={name}>
        {children}
      </NameOf>
    </>
  );
});

export function showPerson(uid: string): void {
  // For an unknown uid nothing happens, and the right half keeps what it showed.
  if (!mainState()?.userInfo.userInfo.has(uid)) return;
  store.action.contacts.setDetail({ type: USER, id: 'user', _id: uid });
}
