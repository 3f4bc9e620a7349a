/** The UTF-8 text inside a Base64 text; empty when it is none. */
export function base64Text(value: string): string {
  try {
    const signs = atob(value);
    const bytes = new Uint8Array(signs.length);
    for (let at = 0; at < signs.length; at += 1) bytes[at] = signs.charCodeAt(at);
    return new TextDecoder().decode(bytes);
  } catch {
    return '';
  }
}
