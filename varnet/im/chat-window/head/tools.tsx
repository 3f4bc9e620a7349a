/*
 * Draws the tools in the head of a conversation. TOOLS lists them by the conversation's type,
 * HeadTools leaves out those that don't apply to this session, and HeadTool draws each one and
 * passes the session to its open when pressed. Some tools switch on a panel through the store, one
 * sends an event, and the one for goals has to ask for an address first.
 */
import { observer } from 'mobx-react';
import ondrel from 'ondrel';
import { useState } from 'react';
import settings from '../../../../settings.json';
import { handsFree } from '../../../shared/answers/free-hands';
import { getText } from '../../../shared/lang';
import { bus, mainAction } from '../../../shared/page';
import { im } from '../../../shared/page/event-names';
import { local } from '../../../shared/page/storage';
import type { SessionRecord } from '../../../shared/types';
import { record, text } from '../../../shared/values/read';
import { toast } from '../../../shared/widgets/toast';
import { ToolButton } from '../../../shared/widgets/tool-button';
import { keepCaret } from '../../composer/keep-caret';
import { store } from '../../store';
import { groupPage } from '../group-page';

interface Tool {
  icon: string;
  /** Key of the title under "messagePage.head.button", and the text without a language pack. */
  title: [key: string, otherwise: string];
  /**
   * A tool without this is shown for every session of its type.
   */
  isShown?(session: SessionRecord): boolean;
  open(session: SessionRecord): void;
  /** The tool has a mark until it was opened once. That is stored under this key. */
  isOldKey?: string;
}

const TIP_SECONDS = 5;

const openSettings = (): void => store.action.session.setSettingSwitch(true);

async function openGoals({ id }: SessionRecord): Promise<void> {
  // Called before the wait, and its result asked after it: if that says no, the late answer opens
  // neither the page nor the message.
  const isFree = handsFree();
  const answer = await mainAction()?.mainInfo.getCustomUserInfo(id);
  if (!isFree()) return;
  // Read level by level through record, as the address lies three deep. If none is found, a
  // message says so instead of a page opening.
  const address = text(record(record(record(answer).datas).user_custom_info).okr);
  if (address) return void store.action.additional.openUrl(address);
  const content = getText('messagePage.head.noOkr', '此用户暂未开通OKR');
  toast.error({ content, duration: TIP_SECONDS });
}

const marks: Tool = {
  icon: 'iconxiaoxibiaoji',
  title: ['pinMsgs', '标记信息'],
  open: () => store.action.session.setPinMsgsSwitch(true),
  isOldKey: 'pinIsOld',
};

const goals: Tool = {
  icon: 'iconokr',
  title: ['okr', 'OKR'],
  // Written as "not above 0" on purpose to cover a missing label: Number(undefined) is NaN, NaN >
  // 0 is false, and the tool is shown. A test for "at most 0" would hide it.
  isShown: ({ host_cid = '', label }) =>
    (settings.okrOrgIds as string[]).includes(host_cid) && !(Number(label) > 0),
  open: (session) => void openGoals(session),
  isOldKey: 'okrIsOld',
};

const newGroup: Tool = {
  icon: 'icondanliaojianqun',
  title: ['createGroup', '创建群聊'],
  // The id is that of the other person, as this tool is listed for single conversations only.
  open: ({ id }) => bus()?.emit(im.createGroup, { userId: id }),
};

const sharedFiles: Tool = {
  icon: 'qungongxiang_normal',
  title: ['groupShare', '群共享'],
  open: ({ id }) =>
    store.action.additional.setSideIframe({ visible: true, url: groupPage('group-share', id) }),
};

const settingsOf = (key: string, otherwise: string): Tool => ({
  icon: 'icongengduo',
  title: [key, otherwise],
  open: openSettings,
});

/**
 * The marks tool is one object in two lists, so its stored key is shared: opened once with a
 * person, it counts as opened for groups too. A type that isn't listed has no tools.
 */
const TOOLS: Readonly<Record<string, readonly Tool[]>> = {
  [ondrel.CONVERSATION_TYPE_SINGLE]: [
    marks,
    goals,
    newGroup,
    settingsOf('singleSetting', '聊天设置'),
  ],
  [ondrel.CONVERSATION_TYPE_GROUP]: [marks, sharedFiles, settingsOf('groupSetting', '群设置')],
  [ondrel.CONVERSATION_TYPE_APP]: [settingsOf('appSetting', '应用设置')],
};

function HeadTool({ tool, session }: { tool: Tool; session: SessionRecord }) {
  const { icon, title, open, isOldKey } = tool;
  // Storage is read once, on mounting. A tool without a key starts without a mark.
  const [isNew, setNew] = useState(() => isOldKey !== undefined && !local.get(isOldKey));
  const press = () => {
    // Written only at the first press; later ones find isNew false.
    if (isOldKey && isNew) local.set(isOldKey, 1);
    setNew(false);
    open(session);
  };
  const [key, otherwise] = title;
  const name = getText(`messagePage.head.button.${key}`, otherwise);
  return (
    <ToolButton
      icon={icon}
      className={isNew ? 'new-mark' : undefined}
      title={name}
      onClick={press}
    />
  );
}

export const HeadTools = observer(function HeadTools({ session }: { session: SessionRecord }) {
  const tools = (TOOLS[session.type] ?? []).filter(({ isShown }) => isShown?.(session) ?? true);
  // The icon serves as the key, so no two tools in one list may have the same icon.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only holds the tools
    <div className="im-content-head-fun" onMouseDown={keepCaret}>
      {tools.map((tool) => (
        <HeadTool key={tool.icon} tool={tool} session={session} />
      ))}
    </div>
  );
});
