/**
 * Runs in a page: what waits there for a random moment, so that not all clients ask the server at once, comes at the
 * earliest one.
 */
export function hurry(): void {
  Math.random = () => 0;
}
