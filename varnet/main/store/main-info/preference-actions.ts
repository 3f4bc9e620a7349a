/*
 * Turns the user's choices into state and local storage, under one name for both. The plain
 * switches are built from two small factories, and the other setters first make a number or a
 * boolean of what they get. Closing by Esc and the unfolded column also act outside the state, on
 * the Esc stack and on the body's class. Each of these has a function that applies the value
 * without storing it.
 */
import { action } from 'mobx';
import { imAction } from '../../../shared/page';
import { local } from '../../../shared/page/storage';
import { inDesktop } from '../../desktop';
import { escStack } from '../../event/esc-stack';
import { STANDARD, type Switch } from './preferences';
import type { MainInfoState } from './state';

/**
 * Up to this many hidden pixels a message is not worth folding.
 */
const FOLD_TOLERANCE = 30;

/**
 * Anything that can't be read as a number becomes 0: '12' gives 12, while 'abc' and undefined give
 * 0.
 */
const numberOf = (value: unknown): number => Number(value) || 0;

/** Hides the main window; the last thing that Esc reaches. */
function closeWindow(): void {
  void inDesktop((host) => host.close());
  escStack.log('closeWindow');
}

/** The user's preferences: each setter changes the state and what the next start reads. */
export function preferenceActions(state: MainInfoState) {
  // State and storage are written together, so that they can't drift apart.
  function keep(name: Switch, value: boolean): void {
    state[name] = value;
    local.set(name, value);
  }

  /** True or false sets; a click event flips; nothing at all means off. */
  const setter = (name: Switch, description: string) =>
    action(description, (value: unknown = false): void =>
      keep(name, typeof value === 'boolean' ? value : !state[name]),
    );

  // Takes no value: each call flips the switch, even one that passes true.
  const toggle = (name: Switch, description: string) =>
    action(description, (): void => keep(name, !state[name]));

  const applyEscCloseMainWin = (): void => {
    const isOn = state.escCloseMainWin;
    // Emptying the stack first keeps closeWindow from standing on it twice after repeated calls.
    // It also drops every other handler that is there at that moment.
    escStack.clear();
    escStack.disable = !isOn;
    if (isOn) escStack.on(closeWindow, 'push');
  };

  // Changes only the state and the class on the body. The result is returned so that
  // setNavsUnfolded can store it.
  const _setNavsUnfolded = action('主导航是否处于“展开”模式', (value: unknown): boolean => {
    state.navsUnfolded = Boolean(value);
    document.body.classList.toggle('navs-unfolded', state.navsUnfolded);
    return state.navsUnfolded;
  });

  return {
    applyEscCloseMainWin,
    setEscCloseMainWin: action('ESC 关闭主界面', () => {
      // The new value has to be in the state first, because applyEscCloseMainWin reads it from
      // there.
      keep('escCloseMainWin', !state.escCloseMainWin);
      applyEscCloseMainWin();
    }),

    setUrlCnChars: setter('urlCnChars', '消息中URL识别包含中文内容'),
    setLocaIdxDb: setter('locaIdxDb', '启用离线数据存储来提高交互效率'),
    setDbclkSelQuote: setter('dbclkSelQuote', '双击消息中的引用内容进行快速选择'),
    setLongTxtMsg2file: setter('longTxtMsg2file', '超长文本消息转文件发送'),
    setMultiSaveMixed: setter('multiSaveMixed', '批量保存包含图文混发类消息'),
    setMultiSaveCombine: setter('multiSaveCombine', '批量保存包含合并转发类消息'),
    setEmojiReplyShowNum: setter('emojiReplyShowNum', '表情回复仅显示数量'),
    setCodeHighlight: setter('codeHighlight', '是否启用代码高亮'),
    setMsgHeightLimit: setter('msgHeightLimit', '自动收起大篇幅消息，可点击“显示全文”展开'),
    setMsgAutoFold: setter('msgAutoFold', '自动折叠内容相似的消息，可自行“展开/折叠”'),
    setMsgFoldTxt: setter('msgFoldTxt', '折叠消息范围限定在文本和图文消息'),
    setStickMsgBg: setter('stickMsgBg', '置顶消息使用带透明度的背景色，缓解内容遮盖'),
    setShowSelfScreen: setter('showSelfScreen', '在内置会议投屏时，自己也可以看到投屏画面'),
    setMixedMsgAddBr: setter('mixedMsgAddBr', '设置图文混发是否强制补充换行到图片前后'),
    setImgDisOriginal: setter('imgDisOriginal', '设置图片类消息是否直接展示原图'),
    setVantryRedDot: toggle('vantryRedDot', '团队新帖红点提醒'),
    setShowNavsTitle: toggle('showNavName', '是否显示主导航项标题'),

    setHisMsgsMaxLen: action('限制历史消息内存上限条数', (count: unknown = 0) => {
      state.hisMsgsMaxLen = numberOf(count);
      local.set('hisMsgsMaxLen', state.hisMsgsMaxLen);
    }),

    setDbclkMsgNavOpenSes: action(
      '双击主导航“消息”定位到未读或顶部会话时，自动打开该会话',
      (value: unknown = 0) => {
        // The state holds only on or off, while storage keeps the number itself.
        const number = numberOf(value);
        state.dbclkMsgNavOpenSes = Boolean(number);
        local.set('dbclkMsgNavOpenSes', number);
      },
    ),

    setSesLimit: action('设置会话列表展示上限', (limit: unknown = STANDARD.sesLimit) => {
      const next = numberOf(limit);
      // An unchanged limit ends here, which saves a needless request for the session list.
      if (next === state.sesLimit) return;
      state.sesLimit = next;
      local.set('sesLimit', next);
      // The list is asked for after the state has the new limit. Without a chat module there is
      // nothing to ask, and the limit is just kept.
      void imAction()?.session.getSessionList({ isIgnoreUc: true });
    }),

    _setNavsUnfolded,
    setNavsUnfolded: (): void => {
      local.set('navsUnfolded', _setNavsUnfolded(!state.navsUnfolded));
    },

    /** Whether a message that is taller than its place starts folded. */
    initMsgHeightLimit: (
      component: { setState(state: { detailFolded: boolean }): void },
      element?: Partial<Pick<HTMLElement, 'scrollHeight' | 'clientHeight'>> | null,
    ): void => {
      // Without an element both heights count as 0 and the message stays open. With heights of 531
      // and 500, 31 pixels are hidden and it folds; with 530 it doesn't.
      const hidden = (element?.scrollHeight ?? 0) - (element?.clientHeight ?? 0);
      component.setState({ detailFolded: state.msgHeightLimit && hidden > FOLD_TOLERANCE });
    },
  };
}
