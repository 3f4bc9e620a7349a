import { createHash, type Hash } from 'node:crypto';
import type { Readable } from 'node:stream';
import type { Call, Endpoints, OpenEndpoints, Visit } from '../handler';
import { type Answer, html, Raw, Refusal, Stored } from '../wire/answer';
import { typeOf } from '../wire/content';
import { type Fields, number, text, texts } from '../wire/fields';
import type { UploadedFile } from '../wire/uploaded-file';
import { contentOf, DRAWINGS, isOwnDrawing, type StoredFile } from '../world/files';
import { perUser } from '../world/per-user';

/** A file on its way in. */
interface Upload {
  fid: string;
  held: number;
  parts: string[];
  hash: Hash;
  /** The last part on its way to the disk, while the client already sends the next one. */
  storing: Promise<void>;
  /** The file that is made of it once all is held. Equal files share it, however many bring them. */
  whole?: Promise<StoredFile>;
}

/** By digest and size, so that a second try finds what the first one brought. */
const uploadsOf = perUser(() => new Map<string, Upload>());

const MOST_BYTES = 2 * 1024 ** 3;

const noFile = () => new Refusal('10001013', '文件已过期或被清理');

function begin({ world }: Call): Upload {
  return {
    fid: world.files.newId(),
    held: 0,
    parts: [],
    hash: createHash('md5'),
    storing: Promise.resolve(),
  };
}

/** Makes a file of an upload that holds all its parts, if they are what the digest says. */
async function complete(upload: Upload, input: Fields, { world, me }: Call): Promise<StoredFile> {
  await upload.storing;
  const md5 = text(input.md5);
  if (upload.hash.digest('hex') !== md5) {
    throw new Refusal('10001016', '文件校验失败，请重新上传');
  }
  const name = text(input.filename);
  return world.files.add({
    fid: upload.fid,
    name,
    type: typeOf(name) ?? '',
    size: upload.held,
    md5,
    owner: me.uid,
    content: upload.parts,
  });
}

/** Keeps a part that continues what is held; what was sent before isn't taken twice. */
function take(upload: Upload, part: UploadedFile, range: string): void {
  const [, start, end] = (/^bytes=(\d+)-(\d+)$/.exec(range) ?? []).map(Number);
  if (start === undefined || end === undefined || part.size !== end - start) {
    throw new Refusal('10001014', '文件分片不完整');
  }
  if (start > upload.held) throw new Refusal('10001015', '文件分片不连续');
  if (end <= upload.held) return;
  if (start < upload.held) {
    if (start > 0) throw new Refusal('10001015', '文件分片不连续');
    // The client has cut the same file into other parts, so the upload begins anew.
    Object.assign(upload, { held: 0, parts: [], hash: createHash('md5') });
  }
  upload.held = end;
  const { parts } = upload;
  upload.storing = part.keep(`${upload.fid}-${start}`, upload.hash).then((path) => {
    parts.push(path);
  });
}

const finished = ({ addresses }: Visit, file: StoredFile): Fields => ({
  status: '1',
  fid: file.fid,
  url: addresses.file(file.fid),
  size: String(file.size),
});

/** How PNG, JPEG, GIF, WebP and BMP begin. */
const BITMAP = /^(?:89504e47|ffd8ff|47494638|52494646.{8}57454250|424d)/;
const LONGEST_BEGINNING = 12;

/**
 * Whatever a portrait's name says: a drawing may take clients minutes to show, and colleagues see it all
 * day.
 */
async function expectBitmap(content: Readable): Promise<void> {
  let beginning = Buffer.alloc(0);
  for await (const chunk of content) {
    beginning = Buffer.concat([beginning, chunk]);
    if (beginning.length >= LONGEST_BEGINNING) break;
  }
  if (BITMAP.test(beginning.toString('hex', 0, LONGEST_BEGINNING))) return;
  throw new Refusal('10001017', '不支持该图片格式，请选择其他图片');
}

/** Users may choose any file that is here. The server's own portraits are drawings. */
export async function checkPortrait({ world }: Call, fid: string): Promise<void> {
  if (!fid) return;
  const file = world.files.get(fid);
  if (!file) throw noFile();
  if (file.owner) await expectBitmap(contentOf(file));
}

/** The picture of a user or a group, which comes in one request. */
export async function keepPortrait({ world, files, me }: Call): Promise<StoredFile> {
  const [sent] = files;
  if (!sent) throw noFile();
  await expectBitmap(sent.content);
  const fid = world.files.newId();
  const hash = createHash('md5');
  const path = await sent.keep(fid, hash);
  return world.files.add({
    fid,
    name: sent.head.name,
    type: typeOf(sent.head.name) ?? '',
    size: sent.size,
    md5: hash.digest('hex'),
    owner: me.uid,
    content: [path],
  });
}

/** The file asked for; with `preview`, the picture that stands for a film. */
function wanted(input: Fields, { world }: Visit): StoredFile {
  const file = world.files.get(text(input.fid));
  const still = text(input.preview) === '1' && file?.still;
  const found = still ? world.files.get(still) : file;
  if (!found) throw noFile();
  return found;
}

/**
 * The bytes of a file. If there is none, the answer is empty, and the header `Response-Code` tells
 * why.
 */
function bytesOf(input: Fields, visit: Visit): Answer {
  try {
    return new Stored(wanted(input, visit));
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    return new Raw(200, '', '', { 'Response-Code': error.code });
  }
}

const addressOf = (input: Fields, visit: Visit) =>
  html(visit.addresses.file(wanted(input, visit).fid));

export const endpoints: Endpoints = {
  'file/upload': async (input, call) => {
    const [part] = call.files;
    const size = number(input.size, -1);
    if (!part || size < 0 || size > MOST_BYTES) throw new Refusal('10001011', '文件大小不符合要求');
    const uploads = uploadsOf(call.world, call.me.uid);
    const key = `${text(input.md5)}:${size}`;
    // With `reset`, the part is taken from the start. Its `partition` can't be used, because
    // clients then name a whole part even for a short file.
    const isAnew = text(input.reset) === '1';
    const upload = (!isAnew && uploads.get(key)) || begin(call);
    uploads.set(key, upload);

    // If a part can't be stored, or the file's digest is wrong, the next try begins anew.
    const forget = () => void (uploads.get(key) === upload && uploads.delete(key));
    await upload.storing;
    take(upload, part, isAnew ? `bytes=0-${part.size}` : text(input.partition));
    upload.storing.catch(forget);
    const { fid, held } = upload;
    if (held < size) return { status: '2', fid, size: String(held) };
    upload.whole ??= complete(upload, input, call);
    upload.whole.catch(forget);
    return finished(call, await upload.whole);
  },

  'file/get': (input, call) => (text(input.format) === 'binary' ? bytesOf : addressOf)(input, call),
  'file/get_avatar': addressOf,

  'file/batch/get_avatar': (input, { world, addresses }) => {
    const known = texts(input.fids).filter((fid) => world.files.get(fid));
    return { datas: Object.fromEntries(known.map((fid) => [fid, addresses.file(fid)])) };
  },

  'file/preview': (input, { world, addresses }) => {
    const file = world.files.get(text(input.fid));
    if (!file) throw noFile();
    return { url: addresses.file(file.fid) };
  },

  'file/speech2text': (input, { world }) => {
    const words = world.files.get(text(input.fid))?.words;
    if (!words) throw new Refusal('10001020', '未识别到语音内容');
    return { text: words };
  },

  'pellin2kong/recognition': async (_input, { world, files }) => {
    const [speech] = files;
    if (!speech) throw noFile();
    const words = world.files.withDigest(await speech.md5())?.words;
    return { results: words ? [{ result: words }] : [] };
  },

  'pellin2kong/image_ocr': (input, { world }) => {
    const [image = ''] = texts(input.img_datas);
    const md5 = createHash('md5').update(Buffer.from(image, 'base64')).digest('hex');
    const words = world.files.withDigest(md5)?.words;
    const found = words
      ? { errno: '0', errmsg: '', extra_info: [words.split('\n')] }
      : { errno: '1', errmsg: 'no text', extra_info: '未识别到文字' };
    return { code: '0', result: [found] };
  },

  /** The cloud drive takes the file over later; here it stays where it is. */
  'im/korrin/upload': (input, { world }) => {
    if (!world.files.get(text(input.fid))) throw noFile();
  },
};

/** Pages load files without a token; the id is what nobody can guess. */
const open = (input: Fields, visit: Visit) => new Stored(wanted(input, visit));

/** Cards name logos by their id alone. */
const openAnywhere = (input: Fields, visit: Visit) => {
  const fid = text(input.fid);
  if (!isOwnDrawing(fid)) return open(input, visit);
  return new Raw(302, '', '', { Location: visit.addresses.file(fid) });
};

export const openEndpoints: OpenEndpoints = {
  [DRAWINGS]: (input, visit) =>
    isOwnDrawing(text(input.fid)) ? open(input, visit) : new Raw(404, '', ''),
  'file/content': openAnywhere,
  'file/get': openAnywhere,
};
