import { app, powerMonitor, powerSaveBlocker } from 'electron';

/** Keeps the system from suspending downloads and meetings while it runs on mains power. */
export class PowerManager {
  /** The blocker held, or -1. The platform counts from 0. */
  psbId = -1;

  constructor() {
    void this.#start();
  }

  /** The platform can't tell its power supply before it is ready. */
  async #start(): Promise<void> {
    await app.whenReady();
    if (powerMonitor.isOnBatteryPower()) this.on_battery();
    else this.on_ac();
    powerMonitor.on('on-battery', () => this.on_battery());
    powerMonitor.on('on-ac', () => this.on_ac());
  }

  on_ac(): void {
    this.#release();
    this.psbId = powerSaveBlocker.start('prevent-app-suspension');
  }

  on_battery(): void {
    this.#release();
  }

  #release(): void {
    if (this.psbId !== -1) powerSaveBlocker.stop(this.psbId);
    this.psbId = -1;
  }
}
