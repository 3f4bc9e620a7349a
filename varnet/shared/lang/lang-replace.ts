declare global {
  interface String {
    /** Puts the arguments in place of "$0", "$1" and so on. */
    langReplace(...values: unknown[]): string;
  }
}

/** The component kit installs the same; this one serves pages without the kit. */
export function langReplace(this: string, ...values: unknown[]): string {
  return this.replace(/\$(\d)/g, (mark, digit) => String(values[digit] ?? mark));
}

if (!('langReplace' in String.prototype)) {
  Object.defineProperty(String.prototype, 'langReplace', {
    value: langReplace,
    writable: true,
    configurable: true,
  });
}
