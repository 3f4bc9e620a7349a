import { action } from 'mobx';
import { getText } from '../../../shared/lang';
import { main } from '../../../shared/page/event-names';
import { local } from '../../../shared/page/storage';
import { subByte } from '../../../shared/shared-utils';
import { event } from '../../event/bus';
import { type SearchConf, STANDARD } from './preferences';
import type { MainInfoState } from './state';

const MENU_TEXT_WIDTH = 20;

/** Looking up a selected text, outside the client and within. */
export function textSearch(state: MainInfoState) {
  const setSearchConf = action('设置消息右键搜索配置', (conf: Partial<SearchConf>) => {
    state.searchConf = { ...state.searchConf, ...conf };
    const { outerEnabled, outerName, outerUrl, innerEnabled } = state.searchConf;
    local.set('searchConf', { outerEnabled, outerName, outerUrl, innerEnabled });
  });

  return {
    setSearchConf,

    resetSearchConf: action('重置消息右键搜索配置', () => setSearchConf(STANDARD.searchConf)),

    /** Entries of a context menu that look the selected text up. */
    getSearchMenus: (selection: string): { title: string; onClick: () => void }[] => {
      const text = selection.trim();
      if (!text) return [];
      const shown = `“${subByte(text, MENU_TEXT_WIDTH)}”`;
      const { outerEnabled, outerName, outerUrl, innerEnabled } = state.searchConf;
      const menus = [];
      if (outerEnabled && outerUrl) {
        menus.push({
          title: getText('messageMenu.searchOutside', '$0$1', [
            outerName || getText('messageMenu.searchEngine', '搜索'),
            shown,
          ]),
          onClick: () => {
            window.open(outerUrl.replaceAll('{keyword}', () => encodeURIComponent(text)));
          },
        });
      }
      if (innerEnabled) {
        menus.push({
          title: getText('messageMenu.searchInside', 'Pellin搜索$0', [shown]),
          onClick: () => event.emit(main.searchView, true, text),
        });
      }
      return menus;
    },
  };
}
