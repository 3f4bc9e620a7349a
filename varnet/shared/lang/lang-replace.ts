declare global {
  interface String {
    /** Puts the arguments in place of "$0", "$1" and so on. */
    langReplace(...values: unknown[]): string;
  }
}

export function langReplace(this: string, ...values: unknown[]): string {
  return values.reduce<string>(
    (text, value, index) => text.replaceAll(`$${index}`, () => String(value)),
    String(this),
  );
}

if (!('langReplace' in String.prototype)) {
  Object.defineProperty(String.prototype, 'langReplace', {
    value: langReplace,
    writable: true,
    configurable: true,
  });
}
