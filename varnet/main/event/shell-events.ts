import { main } from '../../shared/event-names';
import { store } from '../store';
import { event } from './bus';

interface Mark {
  id?: string;
  mark?: number;
}

/** What other modules ask of the shell. Some of it waits for the parts that it leads to. */
export function listenToModules(): void {
  event.on(main.setMark, ({ id = 'contact', mark = 1 }: Mark = {}) => {
    store.action.mainInfo.setNavByKey(id, { mark });
  });
  event.on(main.searchView, (value: boolean | string) => store.action.mainInfo.searchView(value));
}
