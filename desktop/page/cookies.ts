/**
 * Runs in every frame before its own code, from its source text, in the frame's own world: in our page, the engine
 * refuses an app's scripts the cookies that they want for their own site alone.
 */
export function keepCookies(): void {
  if (!location.ancestorOrigins[location.ancestorOrigins.length - 1]?.startsWith('file:')) return;
  const own = Object.getOwnPropertyDescriptor(Document.prototype, 'cookie');
  if (!own?.set) return;
  const { set } = own;
  const { apply } = Reflect;
  Object.defineProperty(Document.prototype, 'cookie', {
    ...own,
    set(cookie: unknown) {
      apply(set, this, [`${cookie}`.replace(/; *samesite=(?:lax|strict)/i, '')]);
    },
  });
}
