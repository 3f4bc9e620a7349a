import { chunk, omitBy } from 'lodash-es';
import { runInAction } from 'mobx';
import { frames } from '../../shared/answers/frames';
import type { IsOld } from '../../shared/answers/fresh-answers';
import { loginText, mainAction } from '../../shared/page';
import { userInfoFormat } from '../../shared/records';
import type { Rec } from '../../shared/values/read';

/** More than any window shows. */
const AT_ONCE = 100;
const IN_FRAME = 20;

/** By person, what has become known since somebody asked for people. */
type News = (uid: string) => IsOld;

/** To be called before people are asked for. */
export const markNews = (): News | undefined => mainAction()?.userInfo.markNews();

function keep(users: readonly Rec[], newsOf?: News, cid?: string): void {
  for (const user of users) {
    const told = userInfoFormat(user);
    const isOld = newsOf?.(told.uid);
    const data = omitBy(cid ? { ...told, cid } : told, (_, field) => isOld?.(field));
    mainAction()?.userInfo.update({ key: told.uid, data });
  }
}

/**
 * Tells the shell who these people are: the first at once, thousands more while the list shows already. News that
 * comes meanwhile is newer. `cid` is their organisation, where the server leaves it out.
 */
export function keepUsers(users: readonly Rec[], newsOf?: News, cid?: string): void {
  runInAction(() => keep(users.slice(0, AT_ONCE), newsOf, cid));
  const me = loginText('uid');
  for (const others of chunk(users.slice(AT_ONCE), IN_FRAME)) {
    void frames.do(() => me === loginText('uid') && keep(others, newsOf, cid));
  }
}
