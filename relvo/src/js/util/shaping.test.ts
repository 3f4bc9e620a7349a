import { describe, expect, it } from 'vitest';
import { createUrl } from './create-url';
import { guid } from './guid';
import { mix, onEnumerable } from './mix';
import { shiftObjByOp } from './shift-obj-by-op';
import { snakeCase } from './snake-case';
import { toFetch } from './to-fetch';
import { toPlainObject } from './to-plain-object';

const file = new File(['x'], 'x.txt');

describe('toPlainObject', () => {
  it('makes every leaf a text and leaves files alone', () => {
    const record = {
      a: 5,
      b: true,
      c: null,
      d: [1, { e: 0.5 }, undefined],
      f: file,
      g: new Date(),
    };
    const plain = toPlainObject(record);
    expect(plain).toEqual({ a: '5', b: 'true', c: '', d: ['1', { e: '0.5' }, ''], f: file, g: {} });
    expect(plain.f).toBe(file);
    expect(toPlainObject(undefined)).toEqual({});
  });

  it('reads computed fields of mixed records once, at that moment', () => {
    class Who {
      @onEnumerable
      get uid() {
        return owner.uid;
      }
      greet() {
        return `hi ${this.uid}`;
      }
    }
    class Id {
      @onEnumerable
      get trans_id() {
        return guid();
      }
    }
    const owner = { uid: 'u1' };
    const record = new (mix(Who, Id))();
    owner.uid = 'u2';
    const plain = toPlainObject({ req: record });
    expect(plain).toEqual({
      req: { uid: 'u2', trans_id: expect.stringMatching(/^[0-9A-F]{32}$/) },
    });
    expect(toPlainObject({ req: record })).not.toEqual(plain);
    expect(JSON.parse(JSON.stringify(record))).toHaveProperty('trans_id');
    expect(record.greet()).toBe('hi u2');
  });
});

it('snakeCase renames keys at every depth and never touches values', () => {
  expect(snakeCase({ resCode: { subList: [{ aB: 1 }], x: 'MyText' }, md5: null })).toEqual({
    res_code: { sub_list: [{ a_b: 1 }], x: 'MyText' },
    md_5: null,
  });
  const keys = ['srvMsgId', 'MaskValue', 'Value_64', 'userID', 'HTMLParser', 'err_code', '--a b--'];
  expect(keys.map((key) => Object.keys(snakeCase({ [key]: 1 }))[0])).toEqual([
    'srv_msg_id',
    'mask_value',
    'value_64',
    'user_id',
    'html_parser',
    'err_code',
    'a_b',
  ]);
});

it('shiftObjByOp moves what is there', () => {
  const record = { a: { b: [{ c: 1 }] }, d: 2 };
  expect(shiftObjByOp(record, { 'x.y': 'a.b[0].c', z: 'missing' })).toEqual({
    a: { b: [{}] },
    d: 2,
    x: { y: 1 },
  });
});

describe('createUrl', () => {
  it.each([
    [{ l: ['x', 'y'] }, 'l%5B%5D=x&l%5B%5D=y'],
    [{ 'l[]': ['x'] }, 'l%5B%5D=x'],
    [{ l: [{ f: 1 }, { f: 2 }] }, 'l%5B0%5D%5Bf%5D=1&l%5B1%5D%5Bf%5D=2'],
    [{ r: { a: 'b c' }, n: null }, 'r%5Ba%5D=b+c&n='],
    [{ l: [], r: {} }, ''],
    [{ cut: '😀'.slice(0, 1) }, 'cut=%EF%BF%BD'],
  ])('encodes %j', (value, form) => {
    expect(createUrl(value)).toBe(form);
  });

  it.each([
    ['//h/p', '//h/p?a=1'],
    ['//h/p?', '//h/p?a=1'],
    ['//h/p?b=1?#x#y', '//h/p?a=1&b=1?#x#y'],
  ])('puts the pairs in front of the query of %s', (address, joined) => {
    expect(createUrl({ a: 1 }, address)).toBe(joined);
    expect(createUrl({}, '//h')).toBe('//h?');
  });
});

it('toFetch names nested fields by brackets', () => {
  expect(toFetch({ a: { b: { c: file } }, l: ['x', null], n: undefined, t: 1 })).toEqual({
    'a[b][c]': file,
    'l[0]': 'x',
    t: '1',
  });
});
