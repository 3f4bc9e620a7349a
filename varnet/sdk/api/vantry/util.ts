/*
 * Passes an app's badges and sign-on requests to the shell, and tells the app whether it is
 * visible. The shell's functions are looked up at each call and not when the group is made, so an
 * app that starts before the shell is ready gets code 101 and can try again. Arguments are checked
 * first, and a wrong one is refused whether the shell is there or not. The only state is a flag
 * that destroy sets; from then on the visibility is left out of the answers.
 */
import { mainAction } from '../../../shared/page';
import { record, text } from '../../../shared/values/read';
import { maySignOn, refused } from '../../trust';
import { type AppBridge, anyone, checked, type Group, organisation } from '../types';

const NOT_READY = { _code: 101, errmsg: '运行环境未就绪' };
const RED_DOT = 'red_dot';

/** A whole number from 0, or the reason against it. */
function countOf(key: string, num: unknown): number | { _code: 1; errmsg: string } {
  // A missing num becomes NaN, which fails the comparison below just as -1 does. 2.6 is rounded to
  // 3.
  const count = Math.round(Number(text(num) || Number.NaN));
  if (count >= 0) return count;
  return { _code: 1, errmsg: `${key} 参数 num 值必须是正整数，当前值是[${String(num)}]` };
}

/**
 * A Map compares without converting, so 1 or 'perhaps' finds nothing and the shell gets undefined,
 * neither on nor off.
 */
const SWITCHES = new Map<unknown, boolean>([
  [true, true],
  ['true', true],
  [false, false],
  ['false', false],
]);

export function util(app: AppBridge): Group {
  let isOver = false;
  const visibility = () => (isOver ? {} : { visibility: app.visibleState });

  return {
    setBadgeNum: organisation((data) => {
      const { num } = record(data);
      const isRedDot = num === RED_DOT;
      const count = isRedDot ? 1 : countOf('vantry.util.setBadgeNum', num);
      if (typeof count !== 'number') return count;
      const set = mainAction()?.mainInfo.setVantryMarkNumber;
      if (!set) return NOT_READY;
      set(count, isRedDot);
      return { _code: 0 };
    }),

    setNavBadgeNum: organisation((data) => {
      const { tabAppId, num, isRedDot } = record(data);
      const id = text(tabAppId);
      if (!id) return { _code: 1, errmsg: 'vantry.util.setNavBadgeNum 缺少参数 tabAppId' };
      const count = countOf('vantry.util.setNavBadgeNum', num);
      if (typeof count !== 'number') return count;
      const set = mainAction()?.mainInfo.setNavMarkNum;
      if (!set) return NOT_READY;
      set(count, id, SWITCHES.get(isRedDot));
      return { _code: 0 };
    }),

    uiReady: anyone(() => ({ errcode: 123, errmsg: '待开发的功能！' })),

    /** The container replaces this if it watches the heartbeat. */
    heartbeat: anyone(() => ({ _code: 100 })),

    getVisibilityState: anyone(visibility),
    onVisibilityChange: anyone(visibility, { event: '1' }),

    getSsoParams: checked(async (data, other) => {
      const appid = text(record(data).appid);
      if (!appid) return { _code: 1, errmsg: 'vantry.util.getSsoParams 缺乏有效的参数 appid。' };
      const ask = mainAction()?.mainInfo.getSsoParams;
      if (!ask) return NOT_READY;
      const params = await ask(appid);
      // The check needs the parameters themselves, so they are fetched before it, but the app gets
      // none of them unless it passes.
      if (!(await maySignOn(app, other, appid, params))) {
        return refused('vantry.util.getSsoParams', other);
      }
      // Split off after the check, so a refused caller doesn't learn the shell's error either. The
      // appid that was asked for is put last and wins over one in the parameters.
      const { errMsg, ...signOn } = params;
      if (errMsg) return { _code: 1, errmsg: `vantry.util.getSsoParams 失败：${errMsg}` };
      return { ...signOn, appid };
    }),

    destroy: anyone(() => {
      isOver = true;
    }),
  };
}
