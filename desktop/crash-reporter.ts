type Members = Pick<Electron.CrashReporter, 'start' | 'addExtraParameter'>;

/** Chromium writes its reports by itself and keeps them in its profile, without what the host adds. */
export const crashReporter: Members = {
  start() {},
  addExtraParameter() {},
};
