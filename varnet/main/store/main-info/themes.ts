import { action } from 'mobx';
import zxFuns from '../../../shared/host/zx-funs';
import { local } from '../../../shared/page/storage';
import { inDesktop } from '../../desktop';
import { type MainInfoState, THEME_MODES, THEMES } from './state';

type Theme = (typeof THEMES)[number];

/** An earlier version knew an eye-care switch in place of the modes. */
function formerThemeMode(): string | undefined {
  const enabled = local.get('cyeEnabled');
  if (enabled === null) return undefined;
  if (Number(enabled) === 2) return 'system';
  return enabled && enabled !== '0' ? 'dark' : 'light';
}

/** Light or dark, and in which colours. */
export function themes(state: MainInfoState) {
  const _setThemeMode = action(
    '更新自内存‘配置主题模式’的值',
    async (mode = 'system'): Promise<string> => {
      const isKnown = THEME_MODES.some(({ key }) => key === mode);
      const themeMode = zxFuns.isDesktop ? (isKnown ? mode : THEME_MODES[0].key) : 'system';
      state.themeMode = themeMode;
      await inDesktop((host) => host.updateThemeInfo({ themeMode }));
      return themeMode;
    },
  );

  const _setThemeKey = action(
    '更新自内存‘配置主题key’和‘当前主题key’的值',
    (key?: string): string => {
      const wanted = key || state.themeKey;
      const theme = THEMES.find((one) => one.key === wanted) ?? THEMES[0];
      state.themeKey = theme.key;
      const { classList } = document.body;
      classList.remove(...[...classList].filter((name) => name.includes('theme-')));
      classList.add(`theme-${theme.key}`);
      return theme.key;
    },
  );

  const initThemeModeByLS = async (): Promise<void> => {
    await _setThemeMode(local.get<string>('themeMode') ?? formerThemeMode());
  };

  const initThemeKeyByLS = (): void => {
    const stored = local.get<string>('currThemeKey') || local.get<string>('themeKey');
    _setThemeKey(stored ?? undefined);
  };

  return {
    _setThemeMode,
    _setThemeKey,
    initThemeModeByLS,
    initThemeKeyByLS,

    initThemeConf: (): void => {
      void initThemeModeByLS();
      initThemeKeyByLS();
    },

    setThemeMode: async (mode: string): Promise<void> => {
      local.set('themeMode', await _setThemeMode(mode));
      for (const key of ['cyeEnabled', 'cyeContrast', 'cyeBrightness']) local.remove(key, true);
    },

    getThemeData: (match: Partial<Theme>): Theme =>
      THEMES.find((theme) =>
        Object.entries(match).every(([name, value]) => theme[name as keyof Theme] === value),
      ) ?? THEMES[0],

    setThemeKey: (key: string): void => {
      local.set('themeKey', _setThemeKey(key));
      local.remove('currThemeKey');
    },
  };
}
