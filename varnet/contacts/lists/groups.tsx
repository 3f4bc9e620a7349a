/*
 * Shows the user's groups under their classes. Classes and groups live in one map, groupList, and
 * are told apart by their type: a branch lists the ids of its groups, a leaf holds a group's data.
 * The list is lazy, so the first request waits until it is opened; later ones follow a new line.
 */
import { observer } from 'mobx-react';
import { getText } from '../../shared/lang';
import { loginText } from '../../shared/page';
import { UserAvatar } from '../../shared/widgets/user-avatar';
import { GroupTag } from '../group-tag';
import { showGroup } from '../show-group';
import { store } from '../store';
import { DEPT } from '../store/navigation';
import { BRANCH, GROUP_CLASSES, LEAF } from '../store/nodes';
import { NameOf, type TreeItem } from '../tree';
import { type ListProps, LoadedTree } from './loaded-tree';

const Group = observer(function Group({ id }: { id: string }) {
  const group = store.state.contacts.groupList.get(id);
  // The same map holds classes too, so this check both covers a missing group and narrows the type
  // for the data below.
  if (group?.type !== LEAF) return null;
  const { url, avatar, groupType, isPublic, cid } = group.data;
  const name = group.data.name || getText('contactsGroup.error.get', '群信息获取失败');
  const own = loginText('cid');
  // An empty cid isn't taken for another organisation; only one that differs from the user's own
  // gives the outside tag.
  return (
    <>
      <UserAvatar type="2" uid={id} name={name} avatar={avatar} url={url} />
      <NameOf id={id} name={name}>
        <GroupTag groupType={groupType} isPublic={isPublic} isOutside={cid !== '' && cid !== own} />
      </NameOf>
    </>
  );
});

/**
 * Answers an array so that flatMap can drop a class that isn't in the store yet.
 */
function classItem(id: string): TreeItem[] {
  const node = store.state.contacts.groupList.get(id);
  if (node?.type !== BRANCH) return [];
  const { number, data, children } = node;
  return [
    {
      id,
      name: getText(data.name, data.name),
      count: number,
      below: () => children.map((group) => ({ id: group })),
      onToggle(isOpen) {
        // Closing a class leaves the right half alone. Opening one shows it in the department
        // panel, where the id 'group' leaves out the row with the number of members.
        if (!isOpen) return;
        const detail = { id: 'group', _id: id, type: DEPT, groupType: '2' };
        store.action.contacts.setDetail({ ...detail, data: { name: data.name, number } });
      },
    },
  ];
}

/** Groups that the user manages, and those that he joined. */
export const MyGroupList = observer(function MyGroupList({ title, ...props }: ListProps) {
  return (
    <LoadedTree
      {...props}
      isLazy
      label={title}
      load={store.action.contacts.getSelfGroup}
      items={GROUP_CLASSES.flatMap(classItem)}
      Leaf={Group}
      onSelect={(id) => void showGroup(id)}
      none=""
    />
  );
});
