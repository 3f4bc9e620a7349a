import type { Link } from './line';

/** What the engine of a link has of its own for this, which its types don't tell. */
interface Engine {
  readyState: string;
  pingInterval: number;
  pingTimeout: number;
  /** The engine clears it when the link closes. */
  pingTimeoutTimer: ReturnType<typeof setTimeout> | null;
  /** Called with every packet, and with the shorter wait when a ping goes out. */
  onHeartbeat(wait?: number): void;
  onClose(reason: string): void;
}

/**
 * Lets a link notice that it went silent without setting a timer for each packet: the page's timers
 * run in a worker, and in a burst of messages two orders to it took longer than the message.
 */
export function watchHeartbeat(link: Link): void {
  const engine: Engine | undefined = Reflect.get(Object(link.io), 'engine');
  if (!engine) return;
  let due = 0;
  let alarm = 0;
  const arm = () => {
    clearTimeout(engine.pingTimeoutTimer ?? undefined);
    alarm = due;
    engine.pingTimeoutTimer = setTimeout(() => {
      if (engine.readyState === 'closed') return;
      alarm = 0;
      if (due > performance.now()) arm();
      else engine.onClose('ping timeout');
    }, due - performance.now());
  };
  engine.onHeartbeat = (wait = engine.pingInterval + engine.pingTimeout) => {
    due = performance.now() + wait;
    // The timer stays if it fires too early, since it then waits for the rest. It is only set anew
    // if it would fire too late.
    if (!alarm || due < alarm) arm();
  };
}
