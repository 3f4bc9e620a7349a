declare global {
  interface String {
    /** Fills the placeholders $0, $1 ... with the values in their order. */
    langReplace(...values: unknown[]): string;
  }
}

/**
 * Fills `$0`, `$1` ... with the values in their order, each value as it stands, whatever dollar
 * signs it holds. One digit counts: `$10` is `$1` and a 0.
 */
export function langReplace(text: string, ...values: unknown[]): string {
  return text.replace(/\$(\d)/g, (placeholder, digit) => String(values[digit] ?? placeholder));
}

/** Gives every text of the page the method `langReplace`. */
export function installLangReplace(): void {
  Object.defineProperty(String.prototype, 'langReplace', {
    configurable: true,
    writable: true,
    value(this: string, ...values: unknown[]) {
      return langReplace(String(this), ...values);
    },
  });
}
