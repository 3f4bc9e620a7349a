import { chunk } from 'lodash-es';
import { runInAction } from 'mobx';
import { frames } from '../../shared/frames';
import { loginText, mainAction } from '../../shared/page';
import type { Rec } from '../../shared/read';
import { userInfoFormat } from '../../shared/records';

/** More than any window shows. */
const AT_ONCE = 100;
const IN_FRAME = 20;

function keep(users: readonly Rec[], cid?: string): void {
  for (const user of users) {
    const data = userInfoFormat(user);
    mainAction()?.userInfo.update({ key: data.uid, data: cid ? { ...data, cid } : data });
  }
}

/**
 * Tells the shell who these people are: the first at once, thousands more while the list shows already. `cid` is
 * their organisation, where the server leaves it out.
 */
export function keepUsers(users: readonly Rec[], cid?: string): void {
  runInAction(() => keep(users.slice(0, AT_ONCE), cid));
  const me = loginText('uid');
  for (const others of chunk(users.slice(AT_ONCE), IN_FRAME)) {
    void frames.do(() => me === loginText('uid') && keep(others, cid));
  }
}
