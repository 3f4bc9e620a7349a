/** The library's debug log. It is off; a developer may set `tool.log.on` in the console. */
export function log(...values: unknown[]): void {
  if (log.on) console.log('[debug]', ...values);
}
log.on = false;
