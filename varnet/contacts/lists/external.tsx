/*
 * Lists the outside contacts held in cloudList. The tree gets ids only, and each row looks up its
 * own contact, so a change of name or picture reaches the row through the store. Choosing somebody
 * opens his card and clears the marks.
 */
import { observer } from 'mobx-react';
import { getText } from '../../shared/lang';
import { UserAvatar } from '../../shared/widgets/user-avatar';
import { clearMarks } from '../marks';
import { store } from '../store';
import { NameOf } from '../tree';
import { type ListProps, LoadedTree } from './loaded-tree';
import { showPerson } from './person';

const Contact = observer(function Contact({ id }: { id: string }) {
  const contact = store.state.cloud.cloudList.find(({ uid }) => uid === id);
  // A row can outlive its contact for a moment after a deletion; it then draws nothing.
  if (!contact) return null;
  const { name, avatar, avatar_url } = contact;
  return (
    <>
      <UserAvatar uid={id} name={name} avatar={avatar} url={avatar_url} />
      <NameOf id={id} name={name} />
    </>
  );
});

function show(uid: string): void {
  showPerson(uid);
  // Runs even if showPerson found nobody: the user has looked either way.
  clearMarks('other');
}

/** People of other organisations whom the user may write to. */
export const ExternalContactList = observer(function ExternalContactList(props: ListProps) {
  const { title, ...rest } = props;
  return (
    <LoadedTree
      {...rest}
      label={title}
      load={store.action.cloud.getCloudList}
      items={store.state.cloud.cloudList.map(({ uid }) => ({ id: uid }))}
      Leaf={Contact}
      onSelect={show}
      none={getText('contactsLeft.noFriends', '暂无外部联系人')}
    />
  );
});
