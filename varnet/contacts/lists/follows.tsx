import { observer } from 'mobx-react';
import ondrel from 'ondrel';
import { isResSuccess } from '../../shared/answers/answer';
import { getText } from '../../shared/lang';
import { mainAction, mainState } from '../../shared/page';
import { store } from '../store';
import { type ListProps, LoadedTree } from './loaded-tree';
import { Person, showPerson } from './person';

/** Whether the server hasn't said yet who somebody is whom the user follows. */
function isSomebodyUnanswered(): boolean {
  const uids = [...(mainState()?.msgTrain.followUsers.keys() ?? [])];
  return uids.some((uid) => mainAction()?.userInfo.isUnanswered(uid));
}

async function load(): Promise<unknown> {
  const { getFollowUsers, setLeftNavData } = store.action.contacts;
  const answer = await mainAction()?.renewals.now('follows');
  await getFollowUsers();
  const number = store.state.contacts.followList.length;
  // Who is known is shown, even if somebody may be missing.
  if (number === 0 && !isResSuccess(answer)) return answer;
  if (number === 0 && isSomebodyUnanswered()) return undefined;
  setLeftNavData({ id: 'follow', data: { number } });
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
