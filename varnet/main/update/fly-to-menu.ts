/** How long the layer takes to fly to the menu and to be noticed there. */
const SEEN_MS = 1000;
const DOT = { left: 39, bottom: 27, size: 10 };

const place = (layer: HTMLElement, box: Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>) => {
  const { left, top, width, height } = box;
  for (const [name, value] of Object.entries({ left, top, width, height })) {
    layer.style.setProperty(name, `${value}px`);
  }
};

/** Draws the dialog into the client's menu, where the progress of the download shows. */
export function flyToMenu(dialog: Element | null): void {
  if (!dialog) return;
  const layer = document.createElement('div');
  layer.className = 'd-u-t-tmp-sta';
  place(layer, dialog.getBoundingClientRect());
  document.body.append(layer);
  // The flight starts from what the browser has drawn.
  layer.getBoundingClientRect();
  layer.classList.add('d-u-t-tmp-end');
  const { left, bottom, size } = DOT;
  place(layer, { left, top: window.innerHeight - bottom - size, width: size, height: size });
  setTimeout(() => layer.remove(), SEEN_MS);
}
