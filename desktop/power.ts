/*
 * Holds the client's power state: reported events set the battery flag, and started blockers are
 * collected by id. However many run, they share one hold, taken through the function given to
 * holdBy and released when the last stops.
 */
import { Emitter } from './emitter';
import type { Like } from './like';

class PowerMonitor extends Emitter implements Pick<Electron.PowerMonitor, 'isOnBatteryPower'> {
  onBatteryPower = false;

  isOnBatteryPower(): boolean {
    return this.onBatteryPower;
  }

  /** Lets the system report a power event, as "suspend" or "on-battery". */
  report(event: string): void {
    if (event === 'on-battery') this.onBatteryPower = true;
    if (event === 'on-ac') this.onBatteryPower = false;
    this.emit(event);
  }
}

class PowerSaveBlocker implements Like<PowerSaveBlocker, Electron.PowerSaveBlocker> {
  readonly #running = new Set<number>();
  #nextId = 0;
  #hold?: () => () => void;
  #release?: () => void;

  /** Says who keeps the machine awake; the answer lets it sleep again. */
  holdBy(holder: () => () => void): void {
    this.#hold = holder;
    this.#follow();
  }

  start(_type: 'prevent-app-suspension'): number {
    const id = this.#nextId++;
    this.#running.add(id);
    this.#follow();
    return id;
  }

  stop(id: number): boolean {
    const isKnown = this.#running.delete(id);
    this.#follow();
    return isKnown;
  }

  #follow(): void {
    if (this.#running.size) {
      // Two starts give ids 0 and 1 but one hold: stopping 0 keeps it, stopping 1 ends it. Before
      // holdBy nothing is taken; that call then catches up.
      this.#release ??= this.#hold?.();
      return;
    }
    this.#release?.();
    // Forgotten, so that another stop doesn't release twice and the next start takes a new hold.
    this.#release = undefined;
  }

  isStarted(id: number): boolean {
    return this.#running.has(id);
  }
}

export const powerMonitor = new PowerMonitor();
export const powerSaveBlocker = new PowerSaveBlocker();
