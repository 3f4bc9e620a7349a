import { basename } from 'node:path';

const LINE_END = '\r\n';

/** Quotes and line ends would let a name add headers, or parts, of its own. */
const SIGNS = { '"': '%22', '\r': '%0D', '\n': '%0A' };
const quote = (name: string) =>
  `"${name.replace(/["\r\n]/g, (sign) => SIGNS[sign as keyof typeof SIGNS])}"`;

/** The body of a form that carries files. */
export class MultipartData {
  readonly boundary = `HttpUtilsMultipartFormBoundary${Date.now()}`;
  readonly contentType = `multipart/form-data; boundary=${this.boundary}`;
  readonly #parts: Uint8Array[] = [];

  append(key: string, value: unknown): void {
    this.#add(`Content-Disposition: form-data; name=${quote(key)}`, '', String(value));
  }

  appendMap(record: Record<string, unknown>): void {
    for (const [key, value] of Object.entries(record)) this.append(key, value);
  }

  appendFile(name: string, content: Uint8Array, path: string): void {
    const names = `name=${quote(name)}; filename=${quote(basename(path))}`;
    this.#add(
      `Content-Disposition: form-data; ${names}`,
      'Content-Type: application/octet-stream',
      '',
    );
    this.#parts.push(content, Buffer.from(LINE_END));
  }

  end(): void {
    this.#parts.push(Buffer.from(`--${this.boundary}--${LINE_END}`));
  }

  toBytes(): Buffer {
    return Buffer.concat(this.#parts);
  }

  #add(...lines: string[]): void {
    const text = [`--${this.boundary}`, ...lines, ''].join(LINE_END);
    this.#parts.push(Buffer.from(text));
  }
}
