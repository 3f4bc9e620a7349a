const ID = 'watermark_style';

/** The page's one element for watermark rules. */
export function watermarkStyle(): HTMLElement {
  const present = document.getElementById(ID);
  if (present) return present;
  const style = document.createElement('style');
  style.id = ID;
  document.head.append(style);
  return style;
}
