/** How bytes become text and back; the page and the host each have a fast way of their own. */
export interface Base64 {
  fromBytes(bytes: Uint8Array): string;
  toBytes(text: string): Uint8Array;
}

export interface Codec {
  encode(value: unknown): string;
  decode(text: string): unknown;
}

/**
 * Carries values as the platform's message channel does: bytes, dates, maps and sets travel, and "no
 * value" stays apart from null. Runs in the host and, from its source text, in the page: it can use
 * nothing from outside.
 */
export function makeCodec(base64: Base64): Codec {
  const MARK = '\u0001';
  const views = [
    ...[Uint8Array, Int8Array, Uint8ClampedArray, Uint16Array, Int16Array, Uint32Array],
    ...[Int32Array, Float32Array, Float64Array, DataView],
  ];

  const mark = (kind: string, value?: unknown) => ({ [MARK]: kind, value });

  function packObject(value: object): unknown {
    if (Array.isArray(value)) return Array.from(value, pack);
    if (value instanceof Date) return mark('date', value.getTime());
    if (value instanceof Map)
      return mark(
        'map',
        Array.from(value, (pair) => pair.map(pack)),
      );
    if (value instanceof Set) return mark('set', Array.from(value, pack));
    if (value instanceof ArrayBuffer)
      return mark('buffer', base64.fromBytes(new Uint8Array(value)));
    if (ArrayBuffer.isView(value)) {
      const bytes = new Uint8Array(value.buffer, value.byteOffset, value.byteLength);
      const kind = views.findIndex((View) => value instanceof View);
      return mark(`view${Math.max(0, kind)}`, base64.fromBytes(bytes));
    }
    if (value instanceof Error) return mark('error', [value.name, value.message]);
    const packed = Object.fromEntries(
      Object.entries(value).map(([name, item]) => [name, pack(item)]),
    );
    return MARK in packed ? mark('object', Object.entries(packed)) : packed;
  }

  function pack(value: unknown): unknown {
    if (value === undefined) return mark('nothing');
    if (typeof value === 'bigint') return mark('bigint', String(value));
    if (typeof value === 'number' && (!Number.isFinite(value) || Object.is(value, -0))) {
      return mark('number', Object.is(value, -0) ? '-0' : String(value));
    }
    if (typeof value === 'function' || typeof value === 'symbol') {
      throw new Error('An object could not be cloned.');
    }
    return typeof value === 'object' && value !== null ? packObject(value) : value;
  }

  const unpackers: Record<string, (value: never) => unknown> = {
    nothing: () => undefined,
    bigint: (text: string) => BigInt(text),
    number: (text: string) => Number(text),
    date: (time: number) => new Date(time),
    map: (pairs: [unknown, unknown][]) => new Map(pairs.map(([k, v]) => [unpack(k), unpack(v)])),
    set: (items: unknown[]) => new Set(items.map(unpack)),
    buffer: (text: string) => base64.toBytes(text).slice().buffer,
    error: ([name, message]: [string, string]) => Object.assign(new Error(message), { name }),
    object: (entries: [string, unknown][]) =>
      Object.fromEntries(entries.map(([name, item]) => [name, unpack(item)])),
  };

  function unpackView(kind: number, text: string): unknown {
    const bytes = base64.toBytes(text);
    if (kind === 0) return bytes;
    const View = views[kind] ?? Uint8Array;
    return Reflect.construct(View, [bytes.slice().buffer]);
  }

  function unpack(value: unknown): unknown {
    if (typeof value !== 'object' || value === null) return value;
    if (Array.isArray(value)) return value.map(unpack);
    const kind = (value as Record<string, unknown>)[MARK];
    if (typeof kind !== 'string') {
      return Object.fromEntries(Object.entries(value).map(([name, item]) => [name, unpack(item)]));
    }
    const content = (value as { value: never }).value;
    if (kind.startsWith('view')) return unpackView(Number(kind.slice(4)), content);
    return unpackers[kind]?.(content);
  }

  return {
    encode: (value) => JSON.stringify(pack(value)),
    decode: (text) => unpack(JSON.parse(text)),
  };
}
