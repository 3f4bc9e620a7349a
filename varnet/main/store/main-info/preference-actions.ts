import { action, runInAction } from 'mobx';
import { main } from '../../../shared/event-names';
import { imAction } from '../../../shared/page';
import { subByte } from '../../../shared/shared-utils';
import { local } from '../../../shared/storage';
import { toast } from '../../../shared/toast';
import zxFuns from '../../../shared/zx-funs';
import { inDesktop } from '../../desktop';
import { event } from '../../event/bus';
import { escStack } from '../../event/esc-stack';
import { MainInfoBase } from './base';
import { DEFAULT_SEARCH, DEFAULT_SES_LIMIT, type SearchConf, type Switch } from './preferences';
import { THEME_MODES, THEMES } from './state';

const MENU_TEXT_WIDTH = 20;
const FOLD_TOLERANCE = 30;

const numberOf = (value: unknown): number => Number(value) || 0;

/** Hides the main window; the last thing that Esc reaches. */
function closeWindow(): void {
  void inDesktop((host) => host.close());
  escStack.log('closeWindow');
}

/** The user's preferences: each setter changes the state and what the next start reads. */
export abstract class PreferenceActions extends MainInfoBase {
  /** True or false sets; a click event flips; nothing at all means off. */
  #setter(name: Switch, description: string): (value?: unknown) => void {
    return action(description, (value: unknown = false) => {
      const next = typeof value === 'boolean' ? value : !this.state[name];
      this.state[name] = next;
      local.set(name, next);
    });
  }

  #toggle(name: Switch, description: string): () => void {
    return action(description, () => {
      this.state[name] = !this.state[name];
      local.set(name, this.state[name]);
    });
  }

  readonly setEscCloseMainWin = action('ESC 关闭主界面', () => {
    this.state.escCloseMainWin = !this.state.escCloseMainWin;
    this.applyEscCloseMainWin();
    local.set('escCloseMainWin', this.state.escCloseMainWin);
  });

  applyEscCloseMainWin(): void {
    const isOn = this.state.escCloseMainWin;
    escStack.clear();
    escStack.disable = !isOn;
    if (isOn) escStack.on(closeWindow, 'push');
  }

  readonly setSearchConf = action('设置消息右键搜索配置', (conf: Partial<SearchConf>) => {
    this.state.searchConf = { ...this.state.searchConf, ...conf };
    const { outerEnabled, outerName, outerUrl, innerEnabled } = this.state.searchConf;
    local.set('searchConf', { outerEnabled, outerName, outerUrl, innerEnabled });
  });

  readonly resetSearchConf = action('重置消息右键搜索配置', () =>
    this.setSearchConf(DEFAULT_SEARCH),
  );

  /** Entries of a context menu that look the selected text up. */
  getSearchMenus = (selection: string): { title: string; onClick: () => void }[] => {
    const text = selection.trim();
    if (!text) return [];
    const shown = `“${subByte(text, MENU_TEXT_WIDTH)}”`;
    const { outerEnabled, outerName, outerUrl, innerEnabled } = this.state.searchConf;
    const menus = [];
    if (outerEnabled && outerUrl) {
      menus.push({
        title: `${outerName || '搜索'}${shown}`,
        onClick: () => {
          window.open(outerUrl.replaceAll('{keyword}', () => encodeURIComponent(text)));
        },
      });
    }
    if (innerEnabled) {
      menus.push({
        title: `Pellin搜索${shown}`,
        onClick: () => event.emit(main.searchView, true, text),
      });
    }
    return menus;
  };

  readonly setUrlCnChars = this.#setter('urlCnChars', '消息中URL识别包含中文内容');

  readonly setHisMsgsMaxLen = action('限制历史消息内存上限条数', (count: unknown = 0) => {
    this.state.hisMsgsMaxLen = numberOf(count);
    local.set('hisMsgsMaxLen', this.state.hisMsgsMaxLen);
  });

  readonly setDbclkMsgNavOpenSes = action(
    '双击主导航“消息”定位到未读或顶部会话时，自动打开该会话',
    (value: unknown = 0) => {
      const number = numberOf(value);
      this.state.dbclkMsgNavOpenSes = Boolean(number);
      local.set('dbclkMsgNavOpenSes', number);
    },
  );

  readonly setVantryRedDot = this.#toggle('vantryRedDot', '团队新帖红点提醒');
  readonly setShowNavsTitle = this.#toggle('showNavName', '是否显示主导航项标题');

  readonly _setNavsUnfolded = action('主导航是否处于“展开”模式', (value: unknown): boolean => {
    this.state.navsUnfolded = Boolean(value);
    document.body.classList.toggle('navs-unfolded', this.state.navsUnfolded);
    return this.state.navsUnfolded;
  });

  setNavsUnfolded = (): void => {
    local.set('navsUnfolded', this._setNavsUnfolded(!this.state.navsUnfolded));
  };

  initThemeConf(): void {
    void this.initThemeModeByLS();
    this.initThemeKeyByLS();
  }

  async initThemeModeByLS(): Promise<void> {
    await this._setThemeMode(local.get<string>('themeMode') ?? formerThemeMode());
  }

  readonly _setThemeMode = action(
    '更新自内存‘配置主题模式’的值',
    async (mode = 'system'): Promise<string> => {
      const isKnown = THEME_MODES.some(({ key }) => key === mode);
      const themeMode = zxFuns.isDesktop ? (isKnown ? mode : THEME_MODES[0].key) : 'system';
      this.state.themeMode = themeMode;
      await inDesktop((host) => host.updateThemeInfo({ themeMode }));
      return themeMode;
    },
  );

  setThemeMode = async (mode: string): Promise<void> => {
    local.set('themeMode', await this._setThemeMode(mode));
    for (const key of ['cyeEnabled', 'cyeContrast', 'cyeBrightness']) local.remove(key, true);
  };

  getThemeData = (match: Partial<(typeof THEMES)[number]>): (typeof THEMES)[number] =>
    THEMES.find((theme) =>
      Object.entries(match).every(([name, value]) => theme[name as keyof typeof theme] === value),
    ) ?? THEMES[0];

  initThemeKeyByLS(): void {
    const stored = local.get<string>('currThemeKey') || local.get<string>('themeKey');
    this._setThemeKey(stored ?? undefined);
  }

  readonly _setThemeKey = action(
    '更新自内存‘配置主题key’和‘当前主题key’的值',
    (key?: string): string => {
      const wanted = key || this.state.themeKey;
      const theme = THEMES.find((one) => one.key === wanted) ?? THEMES[0];
      this.state.themeKey = theme.key;
      const { classList } = document.body;
      classList.remove(...[...classList].filter((name) => name.includes('theme-')));
      classList.add(`theme-${theme.key}`);
      return theme.key;
    },
  );

  setThemeKey = (key: string): void => {
    local.set('themeKey', this._setThemeKey(key));
    local.remove('currThemeKey');
  };

  readonly setLocaIdxDb = this.#setter('locaIdxDb', '启用离线数据存储来提高交互效率');

  readonly setSesLimit = action('设置会话列表展示上限', (limit: unknown = DEFAULT_SES_LIMIT) => {
    const next = numberOf(limit);
    if (next === this.state.sesLimit) return;
    this.state.sesLimit = next;
    local.set('sesLimit', next);
    void imAction()?.session.getSessionList({ isIgnoreUc: true });
  });

  readonly setDbclkSelQuote = this.#setter('dbclkSelQuote', '双击消息中的引用内容进行快速选择');
  readonly setLongTxtMsg2file = this.#setter('longTxtMsg2file', '超长文本消息转文件发送');
  readonly setMultiSaveMixed = this.#setter('multiSaveMixed', '批量保存包含图文混发类消息');
  readonly setEmojiReplyShowNum = this.#setter('emojiReplyShowNum', '表情回复仅显示数量');
  readonly setCodeHighlight = this.#setter('codeHighlight', '是否启用代码高亮');
  readonly setMsgHeightLimit = this.#setter(
    'msgHeightLimit',
    '自动收起大篇幅消息，可点击“显示全文”展开',
  );

  /** Whether a message that is taller than its place starts folded. */
  initMsgHeightLimit = (
    component: { setState(state: { detailFolded: boolean }): void },
    element?: Partial<Pick<HTMLElement, 'scrollHeight' | 'clientHeight'>> | null,
  ): void => {
    const hidden = (element?.scrollHeight ?? 0) - (element?.clientHeight ?? 0);
    component.setState({ detailFolded: this.state.msgHeightLimit && hidden > FOLD_TOLERANCE });
  };

  readonly setMsgAutoFold = this.#setter(
    'msgAutoFold',
    '自动折叠内容相似的消息，可自行“展开/折叠”',
  );
  readonly setMsgFoldTxt = this.#setter('msgFoldTxt', '折叠消息范围限定在文本和图文消息');
  readonly setStickMsgBg = this.#setter('stickMsgBg', '置顶消息使用带透明度的背景色，缓解内容遮盖');
  readonly setShowSelfScreen = this.#setter(
    'showSelfScreen',
    '在内置会议投屏时，自己也可以看到投屏画面',
  );
  readonly setMultiSaveCombine = this.#setter('multiSaveCombine', '批量保存包含合并转发类消息');
  readonly setMixedMsgAddBr = this.#setter(
    'mixedMsgAddBr',
    '设置图文混发是否强制补充换行到图片前后',
  );
  readonly setImgDisOriginal = this.#setter('imgDisOriginal', '设置图片类消息是否直接展示原图');

  async loadHotkeys(): Promise<void> {
    const conf = await inDesktop((host) => host.getHotkeysConf());
    if (!conf || typeof conf !== 'object') return;
    runInAction(() => {
      this.state.hotkeysConf = { ...(conf as Record<string, string>) };
    });
  }

  readonly setHotkeys = action(
    '设置并保存热键',
    async (funName: string, keys: string, failure = '快捷键设置失败'): Promise<boolean> => {
      const isSet = Boolean(await inDesktop((host) => host.setHotkeysConf({ funName, keys })));
      if (isSet) {
        runInAction(() => {
          this.state.hotkeysConf = { ...this.state.hotkeysConf, [funName]: keys };
        });
      } else {
        toast.error({ content: failure, duration: 3 });
      }
      return isSet;
    },
  );
}

/** An earlier version knew an eye-care switch in place of the modes. */
function formerThemeMode(): string | undefined {
  const enabled = local.get('cyeEnabled');
  if (enabled === null) return undefined;
  if (Number(enabled) === 2) return 'system';
  return enabled && enabled !== '0' ? 'dark' : 'light';
}
