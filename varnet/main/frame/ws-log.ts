window._wvq_ws_log ??= location.href.includes('_wvq_ws_log');

/** What happens to the link, for whoever looks into a lost connection. */
export function wsLog(message: string, ...values: unknown[]): void {
  if (window._wvq_ws_log) console.log('[UI-MAIN]', message, ...values, Date.now());
}
