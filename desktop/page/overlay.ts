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
    const before = document.activeElement;
    const end = (choice: number) => {
      const hadFocus = document.activeElement === host;
      removeEventListener('keydown', onKey, true);
      host.remove();
      if (hadFocus && before instanceof HTMLElement) before.focus({ preventScroll: true });
      resolve(choice);
    };
    for (const [index, { label, isEnabled }] of choices.entries()) {
      const entry = make(label ? 'button' : 'hr', '', label);
      if (entry instanceof HTMLButtonElement) entry.disabled = !isEnabled;
      if (!at && index === preferred) entry.className = 'preferred';
      entry.onclick = () => end(index);
      // A dialog has its first answer at the right, like those of the page.
      if (at) row.append(entry);
      else row.prepend(entry);
    }

    const entries = [...row.querySelectorAll<HTMLButtonElement>('button:enabled')];
    /** The entry that the keys have come to. The focus is never on one. */
    let reached = entries.findIndex(({ className }) => className === 'preferred');
    const press = (key: string) => {
      if (key === 'Escape') end(-1);
      if (key === 'Enter' || key === ' ') entries[reached]?.click();
      const isBack = key === 'ArrowUp' || key === 'ArrowLeft';
      if (!isBack && !['ArrowDown', 'ArrowRight', 'Tab'].includes(key)) return;
      entries[reached]?.classList.remove('reached');
      reached = isBack ? Math.max(reached, 0) - 1 : (reached + 1) % entries.length;
      if (reached < 0) reached = entries.length - 1;
      entries[reached]?.classList.add('reached');
    };
    const onKey = (event: KeyboardEvent) => {
      // The page can't answer for the user.
      if (!event.isTrusted) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      press(event.key);
    };
    addEventListener('keydown', onKey, true);

    veil.onpointerdown = (event) => {
      if (at && event.target === veil) end(-1);
    };
    // The entries of a menu act where the focus is.
    veil.onmousedown = (event) => event.preventDefault();
    document.documentElement.append(host);
    if (!at) {
      host.tabIndex = -1;
      host.focus();
      return;
    }
    // Frames keep their keys from the page, so the host passes them on.
    Object.assign(globalThis, { pressInMenu: press });
    const { width, height } = box.getBoundingClientRect();
    box.style.left = `${Math.max(0, Math.min(at.x, innerWidth - width))}px`;
    box.style.top = `${Math.max(0, Math.min(at.y, innerHeight - height))}px`;
  });
}
