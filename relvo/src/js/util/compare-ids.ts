/** Orders decimal ids by their value. Of two without leading zeros, the longer one is larger. */
export function compareIds(left: string, right: string): number {
  if (left.length !== right.length) return left.length - right.length;
  return left < right ? -1 : Number(left > right);
}
