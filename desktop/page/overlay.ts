/** A dialog or a menu as the page draws it. */
export interface OverlayView {
  title?: string;
  text?: string;
  /** Entries in order; an empty label is a separator. */
  choices: { label: string; isEnabled: boolean }[];
  /** Where a menu opens; a dialog stands in the middle. */
  at?: { x: number; y: number };
  /** The choice that the Enter key makes. */
  preferred: number;
}

/**
 * Draws what the system would show over the page, and resolves with the index of the choice, or -1 when
 * the user turns away from it. Runs in a script world of ours, from its source text.
 */
export function showOverlay(view: OverlayView, style: string): Promise<number> {
  const { at, title, text, choices, preferred } = view;
  const host = document.createElement('div');
  const root = host.attachShadow({ mode: 'closed' });
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(style);
  root.adoptedStyleSheets = [sheet];

  const make = (tag: string, className = '', textContent = '') =>
    Object.assign(document.createElement(tag), { className, textContent });
  const veil = make('div', at ? 'veil menu' : 'veil');
  const box = make('div', 'box');
  const row = at ? box : make('div', 'row');
  if (title) box.append(make('h1', '', title));
  if (text) box.append(make('p', '', text));
  if (!at) box.append(row);
  veil.append(box);
  root.append(veil);

  return new Promise((resolve) => {
    const end = (choice: number) => {
      removeEventListener('keydown', onKey, true);
      host.remove();
      resolve(choice);
    };
    const move = (isDown: boolean) => {
      const entries = [...row.querySelectorAll<HTMLButtonElement>('button:enabled')];
      const index = entries.findIndex((entry) => entry.matches(':focus'));
      const next = isDown ? index + 1 : Math.max(index, 0) - 1;
      entries.at(next % entries.length)?.focus();
    };
    const onKey = (event: KeyboardEvent) => {
      // The page can't answer for the user.
      if (!event.isTrusted) return;
      if (event.key === 'Escape') end(-1);
      if (event.key === 'Enter' && !root.activeElement) end(preferred);
      if (event.key === 'ArrowDown' || event.key === 'ArrowUp') move(event.key === 'ArrowDown');
      event.stopImmediatePropagation();
    };
    for (const [index, { label, isEnabled }] of choices.entries()) {
      const entry = make(label ? 'button' : 'hr', '', label);
      if (entry instanceof HTMLButtonElement) entry.disabled = !isEnabled;
      if (!at && index === preferred) entry.className = 'preferred';
      entry.onclick = () => end(index);
      row.append(entry);
    }
    veil.onpointerdown = (event) => {
      if (at && event.target === veil) end(-1);
    };
    addEventListener('keydown', onKey, true);
    document.documentElement.append(host);
    if (!at) return;
    const { width, height } = box.getBoundingClientRect();
    box.style.left = `${Math.max(0, Math.min(at.x, innerWidth - width))}px`;
    box.style.top = `${Math.max(0, Math.min(at.y, innerHeight - height))}px`;
  });
}
