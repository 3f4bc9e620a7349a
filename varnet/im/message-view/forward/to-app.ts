import { choosePlace } from '../../../shared/answers/here';
import { getText } from '../../../shared/lang';
import { mainAction } from '../../../shared/page';
import { toast } from '../../../shared/widgets/toast';
import type { HandedMessage } from '../../store/links/side-panel';
import { chooseH5AppIdPromise, idOf, type Target } from './choose-navs';

const SECONDS = 5;

const refuse = (content: string): undefined => void toast.error({ content, duration: SECONDS });

/** The only app at once; of several the one that the user chooses. */
async function targetOf(navs: readonly Target[]): Promise<string | undefined> {
  const [only, ...others] = navs;
  if (!only) {
    return refuse(getText('chooseNavs.noApp', '您暂时没有可以“转发消息到频道”的应用。'));
  }
  if (others.length > 0) return chooseH5AppIdPromise(navs);
  return (
    idOf(only) ||
    refuse(getText('chooseNavs.damaged', '转发失败，要“转发消息到频道”的应用数据异常。'))
  );
}

/** Hands a message to a web app that takes some; answers which, if any. */
export async function forwardMsg2H5App(msg: HandedMessage): Promise<string | undefined> {
  const { getForwardNavsList, openH5AppById } = mainAction()?.mainInfo ?? {};
  if (!getForwardNavsList || !openH5AppById) {
    return refuse(getText('chooseNavs.noShell', 'Pellin运行时错误，缺少“转发消息到频道”的方法。'));
  }
  const appId = await targetOf(getForwardNavsList());
  if (appId) {
    choosePlace();
    openH5AppById(appId, { action: 'PELLIN_MSG_FORWARD', msg });
  }
  return appId;
}
