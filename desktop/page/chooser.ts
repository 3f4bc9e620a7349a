/** One folder as our own file chooser shows it. */
export interface ChooserView {
  title: string;
  /** What the button says that ends it. */
  action: string;
  /** The text of the button that cancels. */
  cancel: string;
  kind: 'file' | 'folder' | 'save';
  isSeveral: boolean;
  /** The folder and those around it, from the outermost. */
  path: { name: string; folder: string }[];
  entries: { name: string; isFolder: boolean }[];
  /** For a new file: the name that is suggested. */
  name: string;
}

/** Another folder to show, or the names that were chosen in this one; nothing when the user turned away. */
export type ChooserAnswer = { folder: string } | { names: string[] } | null;

/**
 * Draws a folder over the page and resolves with what the user does there. Runs in a script world of
 * ours, from its source text; the page can't read what it shows.
 */
export function showChooser(view: ChooserView, style: string): Promise<ChooserAnswer> {
  const world = globalThis as { closeChooser?: () => void };
  const host = document.createElement('div');
  const root = host.attachShadow({ mode: 'closed' });
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(`${style}
    .veil { outline: none; }
    .veil:not(.menu) .box { width: min(560px, 92vw); display: grid; gap: 12px; }
    h1 { margin: 0; }
    nav { display: flex; overflow-x: auto; scrollbar-width: none; }
    nav button { padding: 0 8px; height: 28px; flex: none; color: var(--text-soft, CanvasText); }
    nav button + button::before { content: "›"; margin-inline: -4px 8px; color: var(--text-faint, GrayText); }
    nav button:last-child { color: inherit; font-weight: 600; }
    input { font: inherit; color: inherit; height: 32px; padding: 0 8px; border-radius: 6px;
      background: var(--raised, Field); border: 1px solid var(--line-control, ButtonBorder); }
    ul { height: min(280px, 40vh); overflow-y: auto; margin: 0; padding: 4px; list-style: none;
      border: 1px solid var(--line, ButtonBorder); border-radius: 6px; }
    li { height: 32px; line-height: 32px; padding: 0 8px; border-radius: 4px; overflow: hidden;
      text-overflow: ellipsis; white-space: nowrap; }
    li::before { content: ""; display: inline-block; width: 14px; height: 11px; margin-right: 10px;
      border-radius: 2px; background: var(--blank-icon, GrayText); }
    li:not(.folder)::before { width: 10px; height: 13px; margin: 0 12px -2px 2px; opacity: 0.6; }
    li:hover { background: var(--hover, rgb(128 128 128 / 20%)); }
    li[aria-selected="true"] { background: var(--selected, Highlight); }`);
  root.adoptedStyleSheets = [sheet];

  function make<Tag extends keyof HTMLElementTagNameMap>(
    tag: Tag,
    fields: Partial<HTMLElementTagNameMap[Tag]> = {},
    ...children: Node[]
  ): HTMLElementTagNameMap[Tag] {
    const element = Object.assign(document.createElement(tag), fields);
    element.append(...children);
    return element;
  }

  return new Promise((resolve) => {
    const here = view.path.at(-1)?.folder ?? '';
    const chosen = new Set<string>();
    /** The row that was last clicked or reached by key, which may be a folder on the way. */
    let current: HTMLLIElement | undefined;

    world.closeChooser?.();
    world.closeChooser = close;
    const before = document.activeElement;

    function close(): void {
      const hadFocus = document.activeElement === host;
      removeEventListener('keydown', onKey, true);
      host.remove();
      if (hadFocus && before instanceof HTMLElement) before.focus({ preventScroll: true });
    }
    function end(answer: ChooserAnswer): void {
      // If the user opens another folder, the dialog stays until that is drawn in its place.
      if (!answer || !('folder' in answer)) close();
      resolve(answer);
    }

    const accept = make('button', { className: 'preferred', textContent: view.action });
    const cancel = make('button', { textContent: view.cancel });
    const field = make('input', { value: view.name, spellcheck: false });
    const names = () => (view.kind === 'save' ? [field.value.trim()] : [...chosen]);

    const rows = view.entries.map(({ name, isFolder }) => {
      const row = make('li', {
        textContent: name,
        title: name,
        className: isFolder ? 'folder' : '',
      });
      row.onclick = (event) => {
        current = row;
        if (!view.isSeveral || !(event.ctrlKey || event.metaKey)) chosen.clear();
        if (isFolder === (view.kind === 'folder')) chosen.add(name);
        if (view.kind === 'save' && !isFolder) field.value = name;
        refresh();
      };
      row.ondblclick = () => {
        if (isFolder) end({ folder: `${here.replace(/\/$/, '')}/${name}` });
        else accept.click();
      };
      return row;
    });

    function refresh(): void {
      for (const row of rows) {
        row.ariaSelected = String(row === current || chosen.has(row.textContent));
      }
      const [first] = names();
      // When choosing a folder, the button works without a selection: it takes the folder that is
      // shown.
      accept.disabled = view.kind !== 'folder' && !first;
    }
    field.oninput = refresh;
    accept.onclick = () => end({ names: names() });
    cancel.onclick = () => end(null);

    function step(by: number): void {
      const next = rows[Math.max(0, (current ? rows.indexOf(current) : -1) + by)];
      next?.click();
      next?.scrollIntoView({ block: 'nearest' });
    }

    function onKey(event: KeyboardEvent): void {
      // Keeps the keys from the page's scripts, and ignores those that they make up.
      event.stopImmediatePropagation();
      if (!event.isTrusted) return;
      if (document.activeElement !== host) {
        // Tab or the page has led away: what is typed now is meant for no field there.
        event.preventDefault();
        veil.focus();
      }
      if (event.key === 'Escape') end(null);
      if (event.key === 'ArrowDown') step(1);
      if (event.key === 'ArrowUp') step(-1);
      const isOnOther = root.activeElement?.matches('button:not(.preferred)');
      if (event.key !== 'Enter' || isOnOther) return;
      event.preventDefault();
      const isOnTheWay = view.kind === 'file' && current?.className === 'folder';
      if (isOnTheWay) current?.dispatchEvent(new MouseEvent('dblclick'));
      else accept.click();
    }

    const crumbs = view.path.map(({ name, folder }) => {
      const crumb = make('button', { textContent: name });
      crumb.onclick = () => end({ folder });
      return crumb;
    });
    const way = make('nav', {}, ...crumbs);
    const box = make('div', { className: 'box' }, make('h1', { textContent: view.title }), way);
    if (view.kind === 'save') box.append(field);
    box.append(make('ul', {}, ...rows), make('div', { className: 'row' }, cancel, accept));
    // Has the focus where nothing else in it has.
    const veil = make('div', { className: 'veil', tabIndex: -1 }, box);
    root.append(veil);

    refresh();
    addEventListener('keydown', onKey, true);
    document.documentElement.append(host);
    way.scrollLeft = way.scrollWidth;
    if (view.kind === 'save') {
      field.focus();
      field.setSelectionRange(0, field.value.replace(/\.[^.]*$/, '').length);
    } else (accept.disabled ? veil : accept).focus();
  });
}
