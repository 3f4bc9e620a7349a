/*
 * Runs a button's business record in the client: its name picks an action from the table, and its
 * data goes to that action.
 */
import { type Rec, record, table, text } from '../../../shared/values/read';
import { showDevelopingNotice } from '../../../shared/widgets/dialogs';
import { onJoinConferenve } from '../../meeting';
import { store } from '../../store';

/**
 * Called once per table entry to fix the window choice; only korrin asks for a new one.
 */
const open =
  (inNewWindow?: boolean) =>
  (data: unknown): void => {
    if (!data) return;
    void store.action.additional.openUrl(text(record(data).url), {}, inNewWindow);
  };

/** Buttons that act in the client, without a request to the app. */
const actions = table<(data: unknown) => void>({
  conference: (data) => void onJoinConferenve({ room_id: text(record(data).room_id) }),
  web: open(),
  umapp: open(),
  native: open(),
  korrin: open(true),
});

export const isBusiness = ({ business }: Rec): boolean => Boolean(business);

export function runBusiness({ business }: Rec): void {
  const { name, data } = record(business);
  // A name without an entry ends in the notice.
  (actions[text(name) ?? ''] ?? showDevelopingNotice)(data);
}
