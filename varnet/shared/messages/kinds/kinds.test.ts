// @vitest-environment jsdom
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { forwardedMessage, msgValue2ClientDt } from '../client-items';
import { kindOf, kinds, type MessageKind, messageKinds } from './index';

test('each type has one kind, and a type from a newer client that of the unknown', () => {
  // The table behind `kindOf` is keyed by type, so of two kinds with the same type the later would
  // silently replace the earlier.
  expect(new Set(messageKinds.map(({ type }) => type)).size).toBe(messageKinds.length);
  // "constructor" is a name that every plain object inherits. It must not be found in the table
  // and handed out as a kind.
  expect(kindOf('16')).toBe(kindOf('constructor'));
});

test('every kind that has a file is in the table', async () => {
  // Reads the folder itself, so a new kind that nobody has added to the table makes this test
  // fail.
  const names = readdirSync(import.meta.dirname).filter(
    (file) => !/^(index|kind|placeholders)\.ts$|\.test\.ts$/.test(file),
  );
  const files = await Promise.all(names.map((name) => import(join(import.meta.dirname, name))));
  // Other exports, such as functions and plain texts, have no `type` and drop out. Each file must
  // leave exactly one kind.
  const made = files.flatMap((file) => Object.values<MessageKind>(file)).filter((one) => one.type);
  expect(made).toHaveLength(names.length);
  expect(made.filter((kind) => !messageKinds.includes(kind))).toEqual([]);
});

test('content reads the same from a stored message and from one that is being sent', () => {
  // The stored form is untidy on purpose: the width "40" is a text and has to become a number, and
  // the size null has to become 0.
  const stored = { dt: [{ img: { mid: 'm', n: 'A.PNG', w: '40', h: 30, ext: 'PNG', s: null } }] };
  const value = { mid: 'm', name: 'A.PNG', width: 40, height: 30, ext: 'PNG' };
  const content = { mid: 'm', name: 'A.PNG', width: 40, height: 30, size: 0, ext: 'png' };
  expect(kinds.image.read(stored)).toMatchObject(content);
  expect(kinds.image.read({ client_dt: msgValue2ClientDt('4', value) })).toMatchObject(content);
  expect(kinds.mixed.read({ dt: [{ txt: { v: 'a' } }, ...stored.dt, { new: {} }] })).toEqual([
    { text: 'a' },
    { image: expect.objectContaining(content) },
    {},
  ]);
});

test('a file’s name can’t be turned round to hide what the file is', () => {
  // U+202E makes the rest of the name run from right to left, so it would be seen as
  // "photoexe.jpg".
  expect(kinds.file.read({ dt: [{ file: { n: 'photo\u202Egpj.exe' } }] }).name).toBe(
    'photogpj.exe',
  );
});

test('a forwarded message leaves behind what only counts where it was written', () => {
  const forward = (type: number, ...dt: object[]) =>
    forwardedMessage({ r: { type }, dt: dt.map((item) => ({ ...item })) });
  // A file has no `forwarded` of its own, so its first item goes out as it is, under long names.
  expect(forward(13, { file: { n: 'a', mid: 'm' } })).toEqual({
    messageType: '13',
    value: { key: 'file', name: 'a', mid: 'm' },
  });
  const yes = { messageType: '1', value: { val: 'yes' } };
  // The quoted message and the list of receivers stay behind, and only the text is sent on, as
  // type 1.
  expect(forward(14, { reference: { txt: { v: 'yes' }, srvMsgId: '5' } })).toEqual(yes);
  expect(forward(15, { call: { txt: { v: 'yes' }, receivers: [] } })).toEqual(yes);
  expect(forward(18, { miniapp: { style: 1 } })?.value).toMatchObject({ style: '0' });
  expect(forward(19, { txt: { v: 'a' } }, { img: { mid: 'm' } })?.value).toHaveLength(2);
  // With no items there is nothing to forward.
  expect(forward(1)).toBeUndefined();
});
