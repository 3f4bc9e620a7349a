import './head.css';
import { observer } from 'mobx-react';
import ondrel from 'ondrel';
import { useEffect } from 'react';
import { getText } from '../../../shared/lang';
import { innerHtml, msgTxt2html } from '../../../shared/messages';
import { mainAction, mainState } from '../../../shared/page';
import { foldAppId, getFoldConf } from '../../../shared/records';
import type { SessionRecord } from '../../../shared/types';
import { ToolButton } from '../../../shared/widgets/tool-button';
import { store } from '../../store';
import { AppChannelMenus } from './channel-menus';
import { Name } from './name';
import { OnlineStatus } from './online-status';
import { HeadTools } from './tools';

/** Where somebody works: as the directory has it, else as he himself says. */
function departmentOf(uid: string): string {
  const { userInfo, workInfo } = mainState()?.userInfo ?? {};
  const [first] = userInfo?.get(uid)?.department ?? [];
  const path = first ? first.path?.split('-').filter(Boolean).join('-') : workInfo?.get(uid)?.dn;
  return path ?? '';
}

const Person = observer(function Person({ uid }: { uid: string }) {
  useEffect(() => void mainAction()?.userInfo.batchQueryUserFields([uid]), [uid]);
  const department = departmentOf(uid);
  const state = mainState()?.userInfo.workInfo.get(uid)?.ws.replaceAll('\n', ' ');
  // The line is there from the start, so that the name doesn't jump when the text comes.
  return (
    <small>
      {department && (
        <span className="one-line" title={department}>
          {department}
        </span>
      )}
      {state && (
        <span
          className="one-line"
          title={getText('messagePage.sender.work', '工作状态：') + state}
          // biome-ignore lint/security/noDangerouslySetInnerHtml: the conversion has escaped what people wrote
          dangerouslySetInnerHTML={innerHtml(msgTxt2html(state, [], store.state.emo.emoInfo))}
        />
      )}
    </small>
  );
});

/** An app that is folded away has its way back in place of its tools. */
const isFolded = ({ id, type }: SessionRecord): boolean => {
  if (type !== ondrel.CONVERSATION_TYPE_APP) return false;
  const { isSwitch, whiteMap } = getFoldConf();
  return isSwitch && !whiteMap[id];
};

const Back = () => (
  <ToolButton
    icon="iconjiantou"
    className="head-back"
    title={getText('messagePage.head.back', '返回')}
    onClick={() => void store.action.session.setCurrent(foldAppId)}
  />
);

/** With whom the conversation is, and what can be done with it. */
export const ChatHead = observer(function ChatHead({
  sessionData,
}: {
  sessionData: SessionRecord;
}) {
  const { id, type } = sessionData;
  const isPerson = type === ondrel.CONVERSATION_TYPE_SINGLE;
  const hasWayBack = isFolded(sessionData);
  return (
    <header className="im-content-head">
      {hasWayBack && <Back />}
      <div className={isPerson ? 'uname single-uname' : 'uname'}>
        <div className="uname-line">
          <Name session={sessionData} />
          {isPerson && <OnlineStatus uid={id} />}
          {type === ondrel.CONVERSATION_TYPE_APP && <AppChannelMenus session={sessionData} />}
        </div>
        {isPerson && <Person uid={id} />}
      </div>
      {!hasWayBack && <HeadTools session={sessionData} />}
    </header>
  );
});
