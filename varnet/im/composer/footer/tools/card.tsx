/*
 * Asks for a name card to be sent to the current conversation. A click reads the session from the
 * store and emits its id, title and type on the page's bus; without a session or a bus nothing
 * happens.
 */
import { getText } from '../../../../shared/lang';
import { bus } from '../../../../shared/page';
import { im } from '../../../../shared/page/event-names';
import { ToolButton } from '../../../../shared/widgets/tool-button';
import { store } from '../../../store';
import type { FooterTool } from './tool';

function chooseCards(): void {
  const session = store.action.session.getCurrSessionInfo();
  if (!session) return;
  const { id: sessionId, title: sessionName, type: sessionType } = session;
  bus()?.emit(im.sendCardMessage, { sessionId, sessionName, sessionType });
}

const CardTool = () => (
  <ToolButton
    icon="iconfenxiangmingpian"
    title={getText('messagePage.footer.button.card', '发送名片')}
    onClick={chooseCards}
  />
);

export const cardTool: FooterTool = { id: 'card', Tool: CardTool };
