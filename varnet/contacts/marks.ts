import { contactKey } from '../shared/app-config';
import { bus } from '../shared/page';
import { main } from '../shared/page/event-names';
import { store } from './store';

/** The user has looked: nothing in these lists, nor in the main navigation, is new any more. */
export function clearMarks(...lists: readonly string[]): void {
  for (const id of lists) store.action.contacts.setLeftNavData({ id, data: { mark: 0 } });
  bus()?.emit(main.setMark, { id: contactKey, mark: 0 });
}
