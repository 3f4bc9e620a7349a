import { createHash, type Hash, randomUUID } from 'node:crypto';
import { createReadStream, createWriteStream } from 'node:fs';
import { rename, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';

interface FileHead {
  field: string;
  name: string;
  type: string;
}

/**
 * Smaller files, such as the parts of a large one, stay in memory until `keep` writes them to their
 * place.
 */
const MOST_IN_MEMORY = 2 * 1024 * 1024;

async function addTo(digest: Hash, content: Iterable<Buffer> | Readable): Promise<void> {
  for await (const chunk of content) digest.update(chunk);
}

/** A file of a multipart form. Unless a handler keeps it, it is removed after the request. */
export class UploadedFile {
  #bytes: Buffer[] = [];
  #path = '';
  size = 0;

  private constructor(
    readonly head: FileHead,
    private readonly folder: string,
  ) {}

  static async from(head: FileHead, stream: Readable, folder: string): Promise<UploadedFile> {
    const file = new UploadedFile(head, folder);
    await file.#take(stream);
    return file;
  }

  async md5(): Promise<string> {
    const digest = createHash('md5');
    await addTo(digest, this.content);
    return digest.digest('hex');
  }

  get content(): Readable {
    return this.#path ? createReadStream(this.#path) : Readable.from(this.#bytes);
  }

  /** Moves the file to its place in the folder, through a digest, and answers the path. */
  async keep(name: string, digest: Hash): Promise<string> {
    const place = join(this.folder, name);
    const path = this.#path;
    // The file is no longer temporary: `discard` at the end of the request must not remove it.
    this.#path = '';
    await addTo(digest, path ? createReadStream(path) : this.#bytes);
    if (path) await rename(path, place);
    else await writeFile(place, this.#bytes);
    return place;
  }

  async discard(): Promise<void> {
    if (this.#path) await rm(this.#path, { force: true });
  }

  async #take(stream: Readable): Promise<void> {
    const chunks = stream.iterator({ destroyOnReturn: false });
    for await (const chunk of chunks) {
      this.#bytes.push(chunk);
      this.size += chunk.length;
      if (this.size > MOST_IN_MEMORY) break;
    }
    if (this.size > MOST_IN_MEMORY) await this.#spill(stream);
  }

  async #spill(stream: Readable): Promise<void> {
    const begun = this.#bytes;
    this.#bytes = [];
    this.#path = join(this.folder, randomUUID());
    const whole = async function* (this: UploadedFile) {
      yield* begun;
      for await (const chunk of stream) {
        this.size += chunk.length;
        yield chunk;
      }
    };
    try {
      await pipeline(Readable.from(whole.call(this)), createWriteStream(this.#path));
    } catch (error) {
      await this.discard();
      throw error;
    }
  }
}
