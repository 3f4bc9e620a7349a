/** Texts from windows and screens only ever become text. */
export function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  className: string,
  content: (Node | string)[] = [],
): HTMLElementTagNameMap[Tag] {
  const made = document.createElement(tag);
  made.className = className;
  made.append(...content);
  return made;
}

export function button(
  className: string,
  content: (Node | string)[],
  onClick: () => void,
): HTMLButtonElement {
  const made = element('button', className, content);
  // Without this a button is of type submit and would send a form around it.
  made.type = 'button';
  made.addEventListener('click', onClick);
  return made;
}

export function image(className: string, src: string, title = ''): HTMLImageElement {
  // The empty `alt` marks the picture as decoration, so screen readers pass over it; a `title`
  // still shows as a tooltip.
  return Object.assign(element('img', className), { src, title, alt: '' });
}
