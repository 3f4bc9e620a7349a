import ondrel from 'ondrel';
import { isResSuccess, reasonOf } from '../../shared/answers/answer';
import { handsFree } from '../../shared/answers/free-hands';
import { choosePlace } from '../../shared/answers/here';
import { oneAtATime } from '../../shared/answers/one-at-a-time';
import { leaveApps } from '../../shared/apps/leave-app';
import zxFuns from '../../shared/host/zx-funs';
import { getText } from '../../shared/lang';
import { contacts, im, main } from '../../shared/page/event-names';
import { toast } from '../../shared/widgets/toast';
import { ensureLintra } from '../connector';
import { showPersonal } from '../personal';
import { store } from '../store';
import { reloadPage } from '../store/login-info/reload-page';
import { prompt } from '../update/prompt';
import { event } from './bus';

const MAY_CHAT = '0';
const ERROR_SECONDS = 3;
const LONG_SECONDS = 8;

/** Ends the relation to somebody of another organisation, and tells those who show it. */
async function deleteExternalUser({ uid }: { uid: string }): Promise<void> {
  const answer = await store.action.cloud.deleteCloudPeople({ uid });
  if (!isResSuccess(answer)) return;
  event.emit(contacts.deleteExternalUser, { uid });
  event.emit(im.deleteExternalUser, { id: uid });
}

/** Opens the conversation with somebody, or the card of one who has to be added first. */
async function openContact({ uid }: { uid: string }): Promise<void> {
  choosePlace();
  const isWanted = handsFree();
  const answer = await store.action.userInfo.getUserInfo([uid]);
  if (!isWanted()) return;
  if (!isResSuccess(answer)) {
    const content = reasonOf(answer) || getText('error.serverError');
    toast.error({ content, duration: ERROR_SECONDS });
    return;
  }
  const { users, formatData: user } = answer;
  if (users[0]?.canbe_chat !== MAY_CHAT || !user) {
    showPersonal({ uid });
    return;
  }
  event.emit(im.createSession, {
    type: ondrel.CONVERSATION_TYPE_SINGLE,
    sessionId: user.uid,
    data: {
      title: user.name,
      avatarUrl: user.avatarUrl,
      isExternalUser: user.externalUser,
      isOneCompany: user.oneCompany,
    },
    host_cid: user.department?.[0]?.companyId ?? '',
  });
}

/** An app or a page that opens outside the client, where the system has no program for it. */
function tellNotOpened(address: string): void {
  const content = getText('error.notOpened', '无法打开 {text}，请检查系统的默认程序。', {
    text: address,
  });
  toast.error({ content, duration: LONG_SECONDS });
}

/**
 * After an update of the client, screens that aren't loaded yet can't be loaded any more: offers to
 * reload the page.
 */
const offerReload = oneAtATime(async () => {
  const isAccepted = await prompt({
    title: getText('update.notice', '操作提示'),
    content: getText('update.outdated', '客户端已更新，请重新加载页面。聊天草稿会保留。'),
    action: getText('update.reload', '重新加载'),
  });
  if (isAccepted) leaveApps(reloadPage);
});

/** What other modules ask of the shell. */
export function listenToModules(): void {
  zxFuns.receive('notOpened', (_event, address) => tellNotOpened(address));
  event.on(main.deleteExternalUser, deleteExternalUser);
  event.on(main.judgetContact, openContact);
  event.on(main.personalInfo, showPersonal);
  event.on(main.setMark, ({ id = 'contact', mark = 1 }) => {
    store.action.mainInfo.setNavByKey(id, { mark });
  });
  event.on('needConnector', async (tell) => tell((await ensureLintra()) === 'ok'));
  event.on('pageOutdated', offerReload);
  event.on(main.searchView, (isShown) => store.action.mainInfo.searchView(isShown));
}
