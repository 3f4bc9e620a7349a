import { list, record, text } from '../../../shared/values/read';
import { openable } from '../../store/links';

export interface AppMenu {
  title: string;
  /** Empty when it leads nowhere. */
  url: string;
  entries: readonly AppMenu[];
}

/** What an app's administrator has written; its addresses are opened like those of anybody else. */
export const readMenus = (config: unknown): AppMenu[] =>
  list(config)
    .map(record)
    .map(({ title, action, sub_menu }) => ({
      title: text(title) || '-',
      url: openable(record(action).url),
      entries: readMenus(sub_menu),
    }));
