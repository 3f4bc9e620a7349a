/*
 * Lists the message preferences as data and draws a switch for each. GROUPS names, for every line,
 * the field in the store and the action that sets it; SwitchLine reads the one and calls the
 * other. A new preference mostly needs just another entry, as texts, visibility and stored values
 * are all taken from there. The flags themselves live in the store, so a switch changes once the
 * store has.
 */
import { observer } from 'mobx-react';
import { packConfig } from '../../shared/app-config';
import { leaveApps } from '../../shared/apps/leave-app';
import { getText } from '../../shared/lang';
import { isOpenEmojiReply } from '../../shared/messages';
import { store } from '../store';
import { reloadPage } from '../store/login-info/reload-page';
import { CheckLine, Section } from './section';

type Actions = typeof store.action.mainInfo;
/**
 * The names of the actions that can be called with a single value. The mapped type gives never for
 * the others, and never drops out of the union, so a wrong name in GROUPS fails to compile.
 */
type Setter = {
  [Name in keyof Actions]: Actions[Name] extends (value?: unknown) => void ? Name : never;
}[keyof Actions];

interface Line {
  /**
   * Also forms the keys of the texts, so renaming a field means renaming its texts.
   */
  field: keyof typeof store.state.mainInfo;
  set: Setter;
  label: string;
  /** "$0" stands for the link that loads the page again. */
  note?: string;
  tip?: string;
  /**
   * A function, since the answer can change while the window is open. Without it the line is
   * shown.
   */
  isShown?: () => boolean;
  /** What is stored for on and off, where that is no flag. */
  values?: readonly [on: number, off: number];
}

interface Group {
  key: string;
  title: string;
  note?: string;
  lines: readonly Line[];
}

/**
 * Only answers whether this is the desktop client; the function of the same name in ../desktop
 * runs a callback with the host.
 */
const inDesktop = () => packConfig.isDesktop;

/**
 * The texts here are the defaults that go to getText with a key at render time, not when the
 * module loads.
 */
export const GROUPS: readonly Group[] = [
  {
    key: 'sending',
    title: '消息发送',
    lines: [
      {
        field: 'mixedMsgAddBr',
        set: 'setMixedMsgAddBr',
        label: '图文混发时，强制每张图片单独占用一行',
      },
      {
        field: 'longTxtMsg2file',
        set: 'setLongTxtMsg2file',
        label: '纯文本消息超长时，自动转换为txt文件发送',
        isShown: () => typeof File !== 'undefined',
      },
    ],
  },
  {
    key: 'showing',
    title: '消息展示与交互',
    lines: [
      {
        field: 'imgDisOriginal',
        set: 'setImgDisOriginal',
        label: '图片类消息强制展示原图(默认展示缩略图)',
      },
      {
        field: 'multiSaveMixed',
        set: 'setMultiSaveMixed',
        label: '多选保存时，包含图文混合消息中的图片',
        isShown: inDesktop,
      },
      {
        field: 'multiSaveCombine',
        set: 'setMultiSaveCombine',
        label: '多选保存时，包含合并转发聊天记录中的文件/图片/视频',
        isShown: inDesktop,
      },
      {
        field: 'emojiReplyShowNum',
        set: 'setEmojiReplyShowNum',
        label: '消息中的表情回复不展示回复人员名单，仅显示表情回复数',
        isShown: isOpenEmojiReply,
      },
      {
        field: 'codeHighlight',
        set: 'setCodeHighlight',
        label: '对类似 ```code``` 的内容启用代码块高亮',
        note: '（实验功能，$0生效）',
      },
      {
        field: 'stickMsgBg',
        set: 'setStickMsgBg',
        label: '对置顶消息使用带透明度的背景色，以缓解内容遮盖',
      },
      {
        field: 'msgHeightLimit',
        set: 'setMsgHeightLimit',
        label: '自动截断长文本消息，可点击“显示全文”',
        note: '（实验功能，$0生效）',
      },
      {
        field: 'dbclkSelQuote',
        set: 'setDbclkSelQuote',
        label: '双击消息中的被引用内容块快速选中内容',
        note: '（单击查看详情将变慢）',
      },
      {
        field: 'urlCnChars',
        set: 'setUrlCnChars',
        label: '链接高亮识别包含与网址连在一起的汉字内容',
        note: '（$0生效）',
      },
      {
        field: 'hisMsgsMaxLen',
        set: 'setHisMsgsMaxLen',
        values: [120, 0],
        label: '限制会话内向上滚动载入历史消息总量（堆积太多会卡顿）',
        tip: '启用后历史消息展示总量将被控制在最多6页/120条',
      },
      {
        field: 'dbclkMsgNavOpenSes',
        set: 'setDbclkMsgNavOpenSes',
        values: [1, 0],
        label: '双击主导航“消息”定位到未读或顶部会话时，自动打开该会话',
      },
    ],
  },
  {
    key: 'folding',
    title: '消息折叠配置',
    note: '(实验功能，重新打开会话生效)',
    lines: [
      {
        field: 'msgAutoFold',
        set: 'setMsgAutoFold',
        label: '自动折叠他人内容或语义相似的消息，可“展开/折叠”',
      },
      {
        field: 'msgFoldTxt',
        set: 'setMsgFoldTxt',
        label: '仅针对“文本”和“图文混排”消息启用“展开/折叠”',
        // Read while MessageSwitches renders, so this line comes and goes as soon as the switch
        // above it is clicked.
        isShown: () => store.state.mainInfo.msgAutoFold,
      },
    ],
  },
  {
    key: 'meetings',
    title: '内置音视频会议设置',
    lines: [
      {
        field: 'showSelfScreen',
        set: 'setShowSelfScreen',
        label: '在内置会议共享屏幕时，投屏画面对自己可见',
        note: '（重进会议生效）',
      },
    ],
  },
  {
    key: 'team',
    title: '团队设置',
    lines: [{ field: 'vantryRedDot', set: 'setVantryRedDot', label: '开启新帖红点提醒' }],
  },
];

/**
 * Relies on getText leaving "$0" in place when it is given no values, since the link is a button
 * and can't be put into a string.
 */
function Note({ text }: { text: string }) {
  // "（$0生效）" becomes "（" and "生效）", with the button between them. Only one "$0" is provided for:
  // text after a second would be lost.
  const [before = '', after] = text.split('$0');
  // Tested against undefined because a note that ends in "$0" gives an empty string here and still
  // needs its button.
  if (after === undefined) return before;
  return (
    <>
      {before}
      <button
        type="button"
        className="panel-link-default"
        title={getText('settings.reload.tip', '点击重载UI内容，使配置生效')}
        onClick={() => leaveApps(reloadPage)}
      >
        {getText('settings.reload.link', '重启')}
      </button>
      {after}
    </>
  );
}

const SwitchLine = observer(function SwitchLine({ line }: { line: Line }) {
  // A line without values stores true and false. hisMsgsMaxLen stores 120 and 0 instead.
  const { field, set, label, note, tip, values: [on, off] = [true, false] } = line;
  // Any truthy value counts as on, so the value for off has to be falsy and the one for on truthy.
  // With 120 stored the switch is on, and a click stores 0.
  const isOn = Boolean(store.state.mainInfo[field]);
  const key = `settings.messages.${field}`;
  return (
    <CheckLine
      checked={isOn}
      title={tip && getText(`${key}Tip`, tip)}
      note={note && <Note text={getText(`${key}Note`, note)} />}
      onClick={() => store.action.mainInfo[set](isOn ? off : on)}
    >
      {getText(key, label)}
    </CheckLine>
  );
});

/** How messages are written and shown: each line is a flag that the screens read. */
export const MessageSwitches = observer(function MessageSwitches() {
  const isShown = (line: Line) => line.isShown?.() ?? true;
  // A section keeps its heading even when the filter leaves no line. Each group has a line without
  // isShown, so none stands empty; a new group needs one as well.
  return GROUPS.map(({ key, title, note, lines }) => (
    <Section
      key={key}
      title={getText(`settings.messages.${key}Title`, title)}
      note={note && getText(`settings.messages.${key}Note`, note)}
    >
      {lines.filter(isShown).map((line) => (
        <SwitchLine key={line.field} line={line} />
      ))}
    </Section>
  ));
});
