import { list, record, text } from '../../../shared/values/read';
import { openable } from '../../store/links';

export interface AppMenu {
  title: string;
  /** Empty if the menu opens nothing. */
  url: string;
  entries: readonly AppMenu[];
}

/**
 * Reads the menus that an app's administrator has written. Their addresses are trusted no more than
 * those in messages.
 */
export const readMenus = (config: unknown): AppMenu[] =>
  list(config)
    .map(record)
    .map(({ title, action, sub_menu }) => ({
      title: text(title) || '-',
      url: openable(record(action).url),
      entries: readMenus(sub_menu),
    }));
