/*
 * Draws two settings sections, the theme mode as radios and the theme as buttons. Both take their
 * choices and the current key from mainInfo, mark the entry whose key equals the current one and
 * hand a clicked key to a store action. They keep no state of their own, so the mark moves only
 * when the store changes.
 */
import { observer } from 'mobx-react';
import type { ReactNode } from 'react';
import { getText } from '../../shared/lang';
import { Radio } from '../../shared/widgets/radio';
import { store } from '../store';
import { Section } from './section';

const withBadge = (title: string): ReactNode => (
  <>
    {title}
    <small>Beta</small>
  </>
);

/** Light or dark, or as the system has it. */
export const ThemeModes = observer(function ThemeModes() {
  const { themeModes, themeMode } = store.state.mainInfo;
  return (
    <Section title={withBadge(getText('settings.themeMode.title', '主题模式'))}>
      <div className="settings-choices">
        {themeModes.map(({ key, name }) => (
          <Radio
            key={key}
            name="themeMode"
            checked={key === themeMode}
            onChange={() => void store.action.mainInfo.setThemeMode(key)}
          >
            {getText(`settings.themeMode.${key}`, name)}
          </Radio>
        ))}
      </div>
    </Section>
  );
});

/**
 * Buttons have no checked state as radios do, so aria-pressed tells assistive tools what the class
 * shows. The key also names the class of the swatch and the text looked up.
 */
export const Themes = observer(function Themes() {
  const { themesArr, themeKey } = store.state.mainInfo;
  return (
    <Section title={withBadge(getText('settings.theme.title', '主题设置'))}>
      <div className="settings-themes">
        {themesArr.map(({ key, name }) => (
          <button
            key={key}
            type="button"
            className={key === themeKey ? 'active' : undefined}
            aria-pressed={key === themeKey}
            onClick={() => store.action.mainInfo.setThemeKey(key)}
          >
            <span className={`theme-swatch theme-${key}`}>
              <i />
              <i />
              <i />
            </span>
            {getText(`settings.theme.${key}`, name)}
          </button>
        ))}
      </div>
    </Section>
  );
});
