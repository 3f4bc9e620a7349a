/**
 * Runs the page's timers in a worker: the browser slows the timers of a page that nobody sees, and
 * the keep-alive and the retries must go on.
 */
type Kind = 'setTimeout' | 'setInterval';

/**
 * What stays in the page for each timer. A function can't be posted to a worker, so only the id
 * and the time travel.
 */
interface Entry {
  handler: unknown;
  args: unknown[];
  isOnce: boolean;
}

interface Order {
  name: Kind | 'clearTimeout' | 'clearInterval';
  fakeId: number;
  time?: number;
}

const MAX_ID = 2_147_483_647;

/** The worker's whole program: its source text is all that reaches the worker. */
function runTimers(): void {
  const timers = new Map<number, ReturnType<typeof setTimeout>>();
  self.onmessage = ({ data }: MessageEvent<Order>) => {
    const { name, fakeId, time } = data;
    if (name === 'setInterval') {
      timers.set(
        fakeId,
        setInterval(() => self.postMessage({ fakeId }), time),
      );
    } else if (name === 'setTimeout') {
      const expire = () => {
        // An expired timer leaves the map, or it would grow with each timeout.
        timers.delete(fakeId);
        self.postMessage({ fakeId });
      };
      timers.set(fakeId, setTimeout(expire, time));
    } else {
      // Timeouts and intervals share one list of ids in the browser, so this clears either kind.
      clearTimeout(timers.get(fakeId));
      timers.delete(fakeId);
    }
  };
}

function relay(worker: Worker): void {
  const entries = new Map<number, Entry>();
  let lastId = 0;

  // Ids start at 1 and begin there again after the highest. Those still in use are skipped: with 1
  // taken by a long interval, the next is 2.
  const nextId = (): number => {
    do lastId = lastId === MAX_ID ? 1 : lastId + 1;
    while (entries.has(lastId));
    return lastId;
  };
  const order = (message: Order) => worker.postMessage(message);

  const set =
    (name: Kind) =>
    (handler: unknown, time?: number, ...args: unknown[]): number => {
      const fakeId = nextId();
      entries.set(fakeId, { handler, args, isOnce: name === 'setTimeout' });
      order({ name, fakeId, time });
      return fakeId;
    };
  const clear = (name: 'clearTimeout' | 'clearInterval') => (fakeId: number) => {
    // Only an id that is still known is passed on, so clearing an expired timer costs no message.
    if (entries.delete(fakeId)) order({ name, fakeId });
  };

  worker.onmessage = ({ data }: MessageEvent<{ fakeId: number }>) => {
    const entry = entries.get(data.fakeId);
    if (!entry) return; // cleared while the message was on its way
    // The entry goes before the handler runs, so it is gone even if the handler throws.
    if (entry.isOnce) entries.delete(data.fakeId);
    if (typeof entry.handler === 'function') entry.handler(...entry.args);
  };

  Object.assign(window, {
    setTimeout: set('setTimeout'),
    setInterval: set('setInterval'),
    clearTimeout: clear('clearTimeout'),
    clearInterval: clear('clearInterval'),
  });
}

try {
  if (window.Worker && window.Blob && window.URL) {
    // The function is turned into text and called at once. It may therefore use nothing from this
    // module but types, which are gone by then.
    const program = new Blob([`(${runTimers})()`], { type: 'application/javascript' });
    const address = URL.createObjectURL(program);
    // The page's timers are replaced only once the worker has been constructed. If that throws,
    // the browser's own remain.
    if (address) relay(new Worker(address));
  }
} catch (error) {
  console.warn('Timers stay in the page', error);
}

export {};
