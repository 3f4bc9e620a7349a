/*
 * Leads the user to an app, to the chats or to the contacts by calling functions that the page's
 * shell offers through `mainAction()`. The app actions all end in `openH5App`, and the two Vantry
 * ones adjust the parameters first. Where the shell lacks the function, the answer is a failure
 * whose text ends in `NOT_READY`.
 */
import { choosePlace } from '../../../shared/answers/here';
import { vantryKey } from '../../../shared/app-config';
import zxFuns from '../../../shared/host/zx-funs';
import { bus, mainAction } from '../../../shared/page';
import { record, text } from '../../../shared/values/read';
import { done, failed, type PageActions, type PageAnswer } from '../answer';

const NOT_READY = '运行环境未就绪';

function openH5App(data?: unknown): PageAnswer {
  const params = record(data);
  const open = mainAction()?.mainInfo.openH5AppById;
  if (!open) return failed(-1, `打开H5APP失败，${NOT_READY}`);
  choosePlace();
  open(text(params.appId) || text(params.app_id) || text(params.appid) || '', params);
  return done;
}

/**
 * A failure keeps its code, but its text then names the space and not the H5APP.
 */
function openTeamSpace(params: Record<string, unknown>, name: string): PageAnswer {
  const answer = openH5App(params);
  return answer.errCode === 0 ? answer : { ...answer, errMsg: `打开${name}失败，${NOT_READY}` };
}

/** Where in the client the host, or a link, can lead the user. */
export const navigationActions: PageActions = {
  openH5App,

  // `appId` comes last and so wins over one that the host sent.
  navToVantry: (data) => openTeamSpace({ ...record(data), appId: vantryKey }, 'Vantry'),

  navToVantryNS(data) {
    const params = record(data);
    const hasApp = params.appId || params.app_id || params.appid;
    // `tabappid` steps in when none of the three spellings holds an id: `{ tabappid: '5' }` gains
    // `appId: '5'`.
    const space = { ...params, isVantryNsApp: 1, ...(!hasApp && { appId: params.tabappid }) };
    return openTeamSpace(space, 'Vantry空间');
  },

  navToChat(options) {
    choosePlace();
    const go = mainAction()?.mainInfo.setCurrent2Msg;
    go?.(record(options));
    return go ? done : failed(-1, `切换导航到“消息”失败，${NOT_READY}`);
  },

  navToContracts(options) {
    choosePlace();
    const go = mainAction()?.mainInfo.setCurrent2Contact;
    go?.(record(options));
    return go ? done : failed(-1, `切换导航到“通讯录”失败，${NOT_READY}`);
  },

  chooseWinZoomAct() {
    void zxFuns.comeToFront();
    bus()?.emit('setZoomModalVisible', true);
    return undefined;
  },
};
