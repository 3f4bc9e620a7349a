/**
 * The look of what we draw over pages. Pages of our own lend it their colours; on a stranger's page it
 * takes the system's.
 */
export const OVERLAY_STYLE = `
  :host { all: initial; color-scheme: light dark; }
  * { box-sizing: border-box; }
  .veil { position: fixed; inset: 0; z-index: 2147483647; display: grid; place-items: center;
    color: var(--text, CanvasText); font: var(--font-14, 14px/20px system-ui, sans-serif);
    -webkit-app-region: no-drag; user-select: none; }
  .veil:not(.menu) { background: var(--mask, rgb(0 0 0 / 40%)); }
  .box { background: var(--raised, Canvas); border-radius: 8px;
    box-shadow: var(--shadow-high, 0 8px 32px rgb(0 0 0 / 30%)); }
  .menu .box { position: absolute; min-width: 160px; padding: 4px; display: grid;
    box-shadow: var(--shadow-mid, 0 6px 20px rgb(0 0 0 / 20%)); }
  .veil:not(.menu) .box { padding: 24px; width: min(400px, 90vw); }
  h1 { font: 600 16px/24px var(--font, system-ui, sans-serif); margin: 0 0 8px; }
  p { margin: 0 0 24px; white-space: pre-line; overflow-wrap: anywhere; }
  h1 + p { color: var(--text-soft, CanvasText); }
  .row { display: flex; gap: 8px; justify-content: end; }
  button { font: inherit; color: inherit; background: none; border: 0; border-radius: 6px; padding: 0 16px;
    height: 32px; white-space: nowrap; }
  button:hover { background: var(--hover, rgb(128 128 128 / 20%)); }
  button:disabled { color: var(--text-off, GrayText); background: none; }
  :focus-visible, .reached { outline: 2px solid var(--focus, Highlight); outline-offset: -1px; }
  .row button { border: 1px solid var(--line-button, ButtonBorder); min-width: 76px; }
  .row .preferred { border: 0; color: #fff; background: var(--accent, #195fbf); }
  .row .preferred:disabled { opacity: 0.5; }
  .row .preferred:enabled:hover { background: var(--accent-hover, #0f52ac); }
  .menu button { text-align: start; padding: 0 12px; border-radius: 4px; }
  .menu .reached { background: var(--hover, rgb(128 128 128 / 20%)); outline: none; }
  hr { border: 0; border-top: 1px solid var(--line, ButtonBorder); margin: 4px 8px; width: auto; }`;
