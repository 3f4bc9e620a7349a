import { observer } from 'mobx-react';
import ondrel from 'ondrel';
import { getText } from '../../shared/lang';
import { mainAction } from '../../shared/page';
import { store } from '../store';
import { type ListProps, LoadedTree } from './loaded-tree';
import { Person, showPerson } from './person';

async function load() {
  await mainAction()?.renewals.now('follows');
  await store.action.contacts.getFollowUsers();
  return { err_code: ondrel.SUCCESS };
}

/** People whom the user follows. */
export const FollowList = observer(function FollowList({ title, ...props }: ListProps) {
  return (
    <LoadedTree
      {...props}
      label={title}
      load={load}
      items={store.state.contacts.followList.map(({ uid = '' }) => ({ id: uid }))}
      Leaf={Person}
      onSelect={showPerson}
      none={getText('contactsLeft.noFollows', '暂无特别关注的人')}
    />
  );
});
