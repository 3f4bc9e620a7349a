/** The UTF-8 text inside a Base64 text; empty when it is none. */
export function base64Text(value: string): string {
  try {
    return new TextDecoder().decode(Uint8Array.from(atob(value), (char) => char.charCodeAt(0)));
  } catch {
    return '';
  }
}
