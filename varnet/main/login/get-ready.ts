import { when } from 'mobx';
import { wait } from '../../shared/answers/wait';
import { importModule } from '../../shared/page';

/** After so long without a key or click, the user pauses. */
const QUIET_MS = 500;
const TOUCHES = ['keydown', 'pointerdown', 'input'];

interface Waiting {
  /** Whether the server has been asked to let the user in. */
  isSent(): boolean;
  /** Ends the waiting. */
  signal: AbortSignal;
}

/** Resolves in a pause between keys and clicks, or when the user is done with the form. */
async function pause({ isSent, signal }: Waiting): Promise<void> {
  let touchedAt = performance.now();
  const onTouch = (): void => {
    touchedAt = performance.now();
  };
  const listening = new AbortController();
  for (const touch of TOUCHES) {
    window.addEventListener(touch, onTouch, { capture: true, signal: listening.signal });
  }
  const isQuiet = async (): Promise<void> => {
    for (let left = QUIET_MS; left > 0; left = touchedAt + QUIET_MS - performance.now()) {
      await wait(left);
    }
  };
  await Promise.race([isQuiet(), when(isSent, { signal }).catch(() => {})]);
  listening.abort();
}

/**
 * While the user reads and types on the login page, gets the module ready that he will see next.
 * Its code runs in a pause, never between two keys.
 */
export async function getReady(code: string, waiting: Waiting): Promise<void> {
  await window.System?.fetch(code);
  await pause(waiting);
  // A failure is ignored here: the module is loaded again, and a failure told, when the user opens
  // it.
  if (!waiting.signal.aborted) await importModule(code).catch(() => {});
}
