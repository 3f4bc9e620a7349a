import { createHash, randomUUID } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { Readable } from 'node:stream';

export interface StoredFile {
  fid: string;
  name: string;
  type: string;
  size: number;
  md5: string;
  /** User who brought it; empty for files of the server's own. */
  owner: string;
  /** The bytes themselves, or the files on disk that follow one another. */
  content: Buffer | string[];
  /** File id of the picture that a film shows before it plays. */
  still?: string;
  /** What recognition of speech or writing finds in it. */
  words?: string;
}

/** Where portraits and logos lie that come with the server. Clients may refuse drawings from elsewhere. */
export const DRAWINGS = 'fed/drawings';

/** The id of an upload has no dash. */
export const isOwnDrawing = (fid: string): boolean => /^(?:avatar|logo)-/.test(fid);

export function contentOf(file: StoredFile): Readable {
  const { content } = file;
  if (Buffer.isBuffer(content)) return Readable.from([content]);
  return Readable.from(
    (async function* () {
      for (const path of content) yield* createReadStream(path);
    })(),
  );
}

export class Files {
  readonly #files = new Map<string, StoredFile>();

  get(fid: string): StoredFile | undefined {
    return this.#files.get(fid);
  }

  withDigest(md5: string): StoredFile | undefined {
    return [...this.#files.values()].find((file) => file.md5 === md5 && file.words);
  }

  /** What users have uploaded. */
  get brought(): StoredFile[] {
    return [...this.#files.values()].filter(({ owner }) => owner);
  }

  add(file: StoredFile): StoredFile {
    this.#files.set(file.fid, file);
    return file;
  }

  /** Small files that the server makes itself stay in memory. */
  addMade(fid: string, name: string, type: string, content: Buffer): StoredFile {
    const md5 = createHash('md5').update(content).digest('hex');
    return this.add({ fid, name, type, size: content.length, md5, owner: '', content });
  }

  newId(): string {
    return randomUUID().replaceAll('-', '');
  }
}
