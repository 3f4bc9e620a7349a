import { io } from '../../../shared/page';

/** Without the messaging server for so long, nobody tells this client how a meeting stands. */
const OFFLINE_MS = 120_000;

/** Tells when the line has been broken for too long, until the result is called. */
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
