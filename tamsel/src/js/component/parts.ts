import SparkMD5 from 'spark-md5';

export interface Part {
  pos: number;
  /** Just past the last byte. */
  end: number;
  /** Which bytes these are, as the server wants to read it. */
  bytes: string;
  data: File;
}

/** A file as the server gets to know it. */
export interface Description {
  md5: string;
  bytesList: Part[];
  size: number;
  ext: string;
  type: string;
}

export function partOf(file: File, pos: number, end: number): Part {
  const { name, type, lastModified } = file;
  const data = new File([file.slice(pos, end)], name, { type, lastModified });
  return { pos, end, bytes: `bytes=${pos}-${end}`, data };
}

/** Reads the whole file for its digest, and cuts it into parts of this size. */
export async function describe(file: File, partSize: number): Promise<Description> {
  const { size, name } = file;
  const bytesList: Part[] = [];
  const digest = new SparkMD5.ArrayBuffer();
  for (let pos = 0; pos < size || pos === 0; pos += partSize) {
    const part = partOf(file, pos, Math.min(pos + partSize, size));
    digest.append(await part.data.arrayBuffer());
    bytesList.push(part);
  }
  const ext = name.slice(name.lastIndexOf('.') + 1);
  const type = /^(image|audio)(?=\/|$)/.exec(file.type)?.[0] ?? 'file';
  return { md5: digest.end(), bytesList, size, ext, type };
}
