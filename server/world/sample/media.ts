/*
 * Loads the sample's files into the world: recorded media from disk, and documents written by the
 * code below. Each goes in under "sample-" and its key, and sampleFile finds it again by that key.
 * Once all are in, voices get their spoken words and the film its still picture. MEDIA and
 * DOCUMENTS share these keys, so no key may stand in both.
 */
import { readFileSync } from 'node:fs';
import type { World } from '../world';
import { pdf } from './pdf';

/** Pictures, voices and a film, drawn, spoken and recorded for this sample: file, name, type. */
const MEDIA = {
  photo: ['offsite.jpg', '团建.jpg', 'image/jpeg'],
  board: ['whiteboard.jpg', '白板.jpg', 'image/jpeg'],
  venue: ['venue.jpg', '会场.jpg', 'image/jpeg'],
  draft: ['login-draft.jpg', '登录页新稿.jpg', 'image/jpeg'],
  map: ['map.png', 'map.png', 'image/png'],
  rooms: ['rooms.jpg', 'rooms.jpg', 'image/jpeg'],
  cat: ['cat/wave.gif', '你好.gif', 'image/gif'],
  still: ['login-flow.jpg', '录屏 登录流程.jpg', 'image/jpeg'],
  film: ['login-flow.webm', '录屏 登录流程.webm', 'video/webm'],
  aboutVenue: ['venue.mp3', 'voice-1.mp3', 'audio/mpeg'],
  // As phones record; browsers can't play it by themselves.
  downstairs: ['downstairs.amr', 'voice-2.amr', 'audio/amr'],
  contract: ['contract.mp3', 'voice-3.mp3', 'audio/mpeg'],
} as const;

/**
 * What is said in the voices, by their keys in MEDIA; sampleFile takes no others.
 */
const WORDS = {
  aboutVenue: '我刚从会场回来，投影没有问题，就是话筒只有两支。下午的分享如果要提问，得再借一支。',
  downstairs: '我在楼下，五分钟到。',
  contract: 'Hi! The contract is signed. I will send you the copy before noon.',
};

/**
 * The mark at the start lets spreadsheet programs such as Excel recognise UTF-8. Cells aren't
 * quoted, so none may contain a comma.
 */
const csv = (...rows: string[]) => Buffer.from(`\ufeff${rows.join('\r\n')}\r\n`);

/**
 * Functions, not buffers: a document is only made when addMedia calls for it.
 */
const DOCUMENTS = {
  notes: () =>
    pdf('Release notes 6.13', [
      '- The window opens in half the time.',
      '- Search finds messages, files and people.',
      '- Reconnecting no longer shows a second notice.',
    ]),
  guide: () =>
    pdf('Rolling out the desktop client', [
      '1. Updates come in batches of 200 machines, from Thursday on.',
      '2. The new version is checked before anybody is asked.',
      '3. If an update fails, the old version stays. Going back is possible for 48 hours.',
      '4. Report with the log file from the folder that opens under Settings.',
    ]),
  list: () =>
    csv(
      '编号,场景,结果',
      '1,断网 30 秒后重连,通过',
      '2,200 MB 文件续传,通过',
      '3,双屏拖动窗口,通过',
      '4,系统缩放 150%,待复测',
    ),
  plan: () =>
    csv(
      '日期,内容,负责人',
      '周二,回归测试,冯雪',
      '周三,签名与打包,李四',
      '周四,第一批 200 台,陈国强',
    ),
  // Has no mark at the start as the tables do; the type in NAMES states the charset instead.
  minutes: () =>
    Buffer.from(
      '客户端评审 会议纪要\n\n1. 升级提示的文案按张三的稿子定。\n2. 周四起逐批升级，每批 200 台。\n3. 周五不发版。\n',
    ),
};

type Document = keyof typeof DOCUMENTS;

/**
 * The Record type asks for an entry for each document, so one added above without a name here
 * doesn't compile.
 */
const NAMES: Record<Document, [name: string, type: string]> = {
  notes: ['release-notes-6.13.pdf', 'application/pdf'],
  guide: ['桌面端升级流程说明（第三版）.pdf', 'application/pdf'],
  list: ['回归清单.csv', 'text/csv'],
  plan: ['测试用例与排期.csv', 'text/csv'],
  minutes: ['会议纪要.txt', 'text/plain; charset=utf-8'],
};

/**
 * Resolved from this module, so it doesn't matter in which folder the server is started.
 */
const contentOf = (file: string) => readFileSync(new URL(`./media/${file}`, import.meta.url));

/**
 * Object.entries gives its keys as plain strings; the cast keeps them narrow enough for DOCUMENTS
 * and sampleFile.
 */
const entries = <Key extends string, Value>(record: Record<Key, Value>) =>
  Object.entries(record) as [Key, Value][];

/** Puts everything that the sample's messages show into the world's files. */
export function addMedia(world: World) {
  const add = (key: string, name: string, type: string, content: Buffer) =>
    world.files.addMade(`sample-${key}`, name, type, content);
  for (const [key, [file, name, type]] of entries(MEDIA)) add(key, name, type, contentOf(file));
  for (const [key, [name, type]] of entries(NAMES)) add(key, name, type, DOCUMENTS[key]());
  // Has to follow the two loops above, as sampleFile throws for what isn't there yet. The words
  // are written onto the stored file itself.
  for (const [key, words] of entries(WORDS)) Object.assign(sampleFile(world, key), { words });
  // The film refers to its still by file id, so both have to be in.
  Object.assign(sampleFile(world, 'film'), { still: sampleFile(world, 'still').fid });
}

export type SampleFile = keyof typeof MEDIA | Document;

/**
 * A missing file is an error at once, so callers needn't check for undefined.
 */
export function sampleFile(world: World, key: SampleFile) {
  const file = world.files.get(`sample-${key}`);
  if (!file) throw new Error(`The sample has no file ${key}`);
  return file;
}
