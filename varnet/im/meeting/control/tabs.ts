import { log } from './log';

const lockOf = (roomId: string | null): string => `meeting ${roomId}`;

/** Lets the other tabs of this browser know that the user is in the meeting here, until the result is called. */
export function holdMeeting(roomId: string | null): () => void {
  let letGo = (): void => {};
  const left = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  // Pages without a secure origin have no locks, and no microphone either.
  navigator.locks
    ?.request(lockOf(roomId), { mode: 'shared' }, () => left)
    .catch((error: unknown) => log('会议未能登记', error));
  return letGo;
}

export async function isInOtherTab(roomId: string): Promise<boolean> {
  const locks = await navigator.locks?.query().catch(() => undefined);
  return locks?.held?.some(({ name }) => name === lockOf(roomId)) ?? false;
}
