import type { ShowDom } from 'component-kit';
import { getText } from '../shared/lang';
import { ofLogin } from '../shared/widgets/dialogs/own-layer';
import { store } from './store';

/**
 * The dialogs which say that a group has ended for the user, by conversation. The conversation goes
 * when he has answered.
 */
const farewells = new Map<string, ShowDom>();

interface Farewell {
  kind: 'warning' | 'error';
  title: string;
  content: string;
  isGroupGone: boolean;
}

/** Says it once for each conversation, however often its end is told. */
export function sayFarewell(id: string, { kind, isGroupGone, ...words }: Farewell): void {
  if (farewells.has(id)) return;
  const layer = ofLogin[kind]({
    ...words,
    btn: [{ txt: getText('button.yes', '确定'), type: 'primary' }],
    isUncalled: true,
    onClickKey() {
      farewells.delete(id);
      void store.action.session.deleteSession(id, isGroupGone);
    },
  });
  farewells.set(id, layer);
}

/** The conversation goes on: there is nothing to answer any more. */
export function takeBackFarewell(id: string): void {
  farewells.get(id)?.remove();
  farewells.delete(id);
}

/** Removes all dialogs at logout: they don't concern the next user. */
export function closeFarewells(): void {
  for (const id of farewells.keys()) takeBackFarewell(id);
}
