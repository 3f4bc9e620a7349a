/** An element that the page's own markup holds. */
export function find<Kind extends HTMLElement = HTMLElement>(selector: string): Kind {
  const found = document.querySelector<Kind>(selector);
  if (!found) throw new Error(`The page lacks ${selector}`);
  return found;
}

/**
 * The text goes in as `textContent`, so markup inside it shows as plain characters.
 */
export function element(tag: string, className: string, text = ''): HTMLElement {
  return Object.assign(document.createElement(tag), { className, textContent: text });
}

const SVG = 'http://www.w3.org/2000/svg';

export function drawIcon(button: HTMLElement, name: string): void {
  // An icon needs the SVG namespace; `createElement('svg')` would make an unknown HTML element
  // that draws nothing.
  const icon = document.createElementNS(SVG, 'svg');
  icon.classList.add('icon');
  const use = document.createElementNS(SVG, 'use');
  use.setAttribute('href', `#${name}`);
  icon.append(use);
  // Replaces whatever the button held, text included, so a second call swaps the icon and doesn't
  // add another.
  button.replaceChildren(icon);
}

/** A button that is only an icon: it needs a title. */
export function iconButton(icon: string, onClick: () => void): HTMLButtonElement {
  const button = document.createElement('button');
  drawIcon(button, icon);
  button.addEventListener('click', onClick);
  return button;
}
