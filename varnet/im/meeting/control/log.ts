declare global {
  /** Set to true, it logs on the console what meetings do. */
  var _wvq_cfb_log: boolean | undefined;
}

globalThis._wvq_cfb_log = false;

export function log(...what: unknown[]): void {
  if (globalThis._wvq_cfb_log) console.log('[会议]', ...what);
}
