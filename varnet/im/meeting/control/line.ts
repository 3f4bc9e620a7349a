import { io } from '../../../shared/page';

/** Without the messaging server for this long, the state of a meeting is unknown. */
const OFFLINE_MS = 120_000;

/** Calls `onLost` when the line has been broken for too long. Answers how to stop watching. */
export function watchLine(onLost: () => void): () => void {
  let offline: ReturnType<typeof setTimeout> | undefined;
  const { ToDisconnect, ToReconnect } = io();
  const disconnected = ToDisconnect.on(() => {
    clearTimeout(offline);
    offline = setTimeout(onLost, OFFLINE_MS);
  });
  const reconnected = ToReconnect.on(() => clearTimeout(offline));
  return () => {
    clearTimeout(offline);
    ToDisconnect.off(disconnected);
    ToReconnect.off(reconnected);
  };
}
