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
  readonly #running = new Map<number, string>();
  #nextId = 0;

  start(type: 'prevent-app-suspension' | 'prevent-display-sleep'): number {
    const id = this.#nextId++;
    this.#running.set(id, type);
    return id;
  }

  stop(id: number): boolean {
    return this.#running.delete(id);
  }

  isStarted(id: number): boolean {
    return this.#running.has(id);
  }
}

export const powerMonitor = new PowerMonitor();
export const powerSaveBlocker = new PowerSaveBlocker();
