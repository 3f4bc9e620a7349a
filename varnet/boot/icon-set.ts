/** Puts the symbols of an icon set into the page; its script may run before there is a body. */
export function addSymbols(symbols: string): void {
  if (!document.body) {
    document.addEventListener('DOMContentLoaded', () => addSymbols(symbols), { once: true });
    return;
  }
  const sprite = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
  // Its symbols are drawn where they are used: here they need neither styles nor a place.
  sprite.style.display = 'none';
  sprite.innerHTML = symbols;
  document.body.prepend(sprite);
}
