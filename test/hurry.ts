/**
 * Runs in a page. A client leaves some questions to a random moment of the next minute, so that not all clients ask
 * at once: then it asks them soon.
 */
export function hurry(): void {
  const { random } = Math;
  Math.random = () => random() / 30;
}
