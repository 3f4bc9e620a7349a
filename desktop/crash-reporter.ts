type Members = Pick<
  Electron.CrashReporter,
  'start' | 'addExtraParameter' | 'removeExtraParameter' | 'getParameters' | 'getUploadToServer'
>;

/** Keeps what a report would carry; reports themselves are Chromium's and stay in its profile. */
class CrashReporter implements Members {
  readonly #parameters = new Map<string, string>();
  #uploads = true;

  start(options: Electron.CrashReporterStartOptions): void {
    this.#uploads = options.uploadToServer ?? true;
    for (const [name, value] of Object.entries(options.extra ?? {})) {
      this.#parameters.set(name, value);
    }
  }

  addExtraParameter(name: string, value: string): void {
    this.#parameters.set(name, value);
  }

  removeExtraParameter(name: string): void {
    this.#parameters.delete(name);
  }

  getParameters(): Record<string, string> {
    return Object.fromEntries(this.#parameters);
  }

  getUploadToServer(): boolean {
    return this.#uploads;
  }
}

export const crashReporter = new CrashReporter();
