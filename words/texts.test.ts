// @vitest-environment jsdom
import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { get, has } from 'lodash-es';
import { expect, test, vi } from 'vitest';
import lang from '../varnet/shared/lang';
import { messageFormat, tipsEvents } from '../varnet/shared/messages';
import { messageKinds } from '../varnet/shared/messages/kinds';
import type { WireItem } from '../varnet/shared/types';
import { reqErrorTable } from '../varnet/shared/widgets/request-tip';
import en from './en.json';
import zh from './zh.json';

const packs = { zh, en };

/** Keys that have no text on purpose. */
const WITHOUT_TEXT = [
  // A text there would hide the sticker's own name.
  'sessionPage.message.gifEmoji',
];

/** English leaves out there what was done: the user has just done it. */
const SHORTER = ['msgTrain.outcome.succeeded', 'quickReply.done', 'quickReply.failed'];

const missing = (keys: Iterable<string>): string[] =>
  [...new Set(keys)]
    .filter((key) => !WITHOUT_TEXT.includes(key))
    .flatMap((key) =>
      Object.entries(packs)
        .filter(([, pack]) => !has(pack, key))
        .map(([language]) => `${language}: ${key}`),
    );

function texts(pack: object, path: string[] = []): [string, string][] {
  return Object.entries(pack).flatMap(([name, value]) =>
    typeof value === 'string'
      ? [[[...path, name].join('.'), value] as [string, string]]
      : texts(value, [...path, name]),
  );
}

test('both packs have the same keys, with the same placeholders', () => {
  const placeholders = (text = '') => text.match(/\$?\{\w+\}|\$\d/g)?.sort() ?? [];
  expect(texts(en).map(([key]) => key)).toEqual(texts(zh).map(([key]) => key));
  const different = texts(en).filter(
    ([key, text]) =>
      !SHORTER.includes(key) && String(placeholders(text)) !== String(placeholders(get(zh, key))),
  );
  expect(different).toEqual([]);
});

test('English dates have numbers alone, since the page knows only Chinese names of months and days', () => {
  expect(texts(en).filter(([, text]) => /M{3}|d{3}/.test(text))).toEqual([]);
});

test('every key in the source has a text', () => {
  const files = execFileSync(
    'git',
    ['ls-files', '-co', '--exclude-standard', '*.ts', '*.tsx', ':!*.test.*'],
    { encoding: 'utf8', cwd: 'varnet' },
  );
  const keys = files
    .split('\n')
    .filter(Boolean)
    .flatMap((file) => {
      const source = readFileSync(`varnet/${file}`, 'utf8');
      // A key that ends in a value of the program is looked up as far as it is written.
      return [...source.matchAll(/\bgetText\(\s*['"`]([\w.]*\w)(?:['"`]|\.\$\{)/g)];
    })
    .map(([, key = '']) => key);
  expect(keys.length).toBeGreaterThan(5);
  expect(missing(keys)).toEqual([]);
});

test('every key that is put together has a text', () => {
  const asked = vi.spyOn(lang, 'getText');
  const people = ['a', 'b', 'c', 'd'].map((uid) => ({ uid, name: uid }));
  for (const tell of Object.values(tipsEvents)) {
    for (const uid of ['a', 'b', 'x']) {
      for (const notify of ['0', '1', '2', '3']) {
        tell({ uid, sender: { uid: 'a' }, receiver: people, notify });
        tell({ uid });
      }
    }
  }
  for (const { type } of [...messageKinds, { type: 'from a newer client' }]) {
    const kinds: WireItem[] = [
      { img: { sticker: '1' } },
      { txt: { v: 'a' } },
      { attachment: { platformSupport: 1 } },
    ];
    for (const item of kinds) messageFormat({ msg: { r: { type }, dt: [item, { x: {} }] } });
  }
  for (const type of Object.keys(reqErrorTable)) {
    for (const code of ['0', '-3', '1', '10002005', '10005009', '10004300']) {
      reqErrorTable.error(code, type);
    }
  }
  const keys = asked.mock.calls
    .map(([key]) => key)
    .filter((key) => !key.startsWith('messageTips.publicGroup'));
  expect(keys.length).toBeGreaterThan(100);
  expect(missing(keys)).toEqual([]);
});
