import { showDevelopingNotice } from '../../../shared/dialogs';
import { type Rec, record, table, text } from '../../../shared/read';
import { store } from '../../store';
import { cardDoors } from './doors';

const open =
  (inNewWindow?: boolean) =>
  (data: unknown): void => {
    if (!data) return;
    void store.action.additional.openUrl(text(record(data).url), {}, inNewWindow);
  };

/** What buttons do that have nothing to tell the app. */
const actions = table<(data: unknown) => void>({
  conference: (data) => cardDoors.onJoinConferenve?.(record(data)),
  web: open(),
  umapp: open(),
  native: open(),
  korrin: open(true),
});

export const isBusiness = ({ business }: Rec): boolean => Boolean(business);

export function runBusiness({ business }: Rec): void {
  const { name, data } = record(business);
  (actions[text(name) ?? ''] ?? showDevelopingNotice)(data);
}
