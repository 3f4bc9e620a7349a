import { rmSync } from 'node:fs';
import { setTimeout as wait } from 'node:timers/promises';

const TRIES = 100;

/**
 * Removes a folder into which ending processes may still write for a moment. What comes while it is being
 * removed, Node's own `maxRetries` leaves there.
 */
export async function removeFolder(folder: string): Promise<void> {
  for (let tries = 1; ; tries += 1) {
    try {
      return rmSync(folder, { recursive: true, force: true });
    } catch (error) {
      if (tries === TRIES) throw error;
      await wait(100);
    }
  }
}
