import { when } from 'mobx';
import { store } from '../../store';
import { FilesToSend } from './to-send';

const waiting = new Map<string, FilesToSend>();

/** Files wait with their conversation, whichever is open, until it goes or its user logs out. */
export function filesOf(sessionId: string): FilesToSend {
  const known = waiting.get(sessionId);
  if (known) return known;
  const files = new FilesToSend(sessionId);
  waiting.set(sessionId, files);
  const isGone = () => !store.state.session.sessionInfo.has(sessionId);
  when(isGone, () => {
    waiting.delete(sessionId);
    files.close();
  });
  return files;
}
