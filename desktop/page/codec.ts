/** How bytes become text and back; the page and the host each have a fast way of their own. */
export interface Base64 {
  fromBytes(bytes: Uint8Array): string;
  toBytes(text: string): Uint8Array;
}

export interface Codec {
  /** Puts large bytes into `parts`, if given, instead of the text. */
  encode(value: unknown, parts?: Uint8Array[]): string;
  /** Takes the parts one after the other. */
  decode(text: string, parts?: ArrayBuffer): unknown;
}

/**
 * Carries values as the platform's message channel does: bytes, dates, maps and sets travel, and "no
 * value" stays apart from null. Runs in the host and, from its source text, in the page: it can use
 * nothing from outside.
 */
export function makeCodec(base64: Base64): Codec {
  // The key that sets packed values apart from plain records: a date of 5 ms travels as a record
  // with "date" under this key and 5 under `value`.
  const MARK = '\u0001';
  // The position is part of the format, so both sides need the same order: a Float32Array travels
  // as "view7". A kind that isn't listed is sent as 0 and arrives as a Uint8Array.
  const views = [
    Uint8Array,
    Int8Array,
    Uint8ClampedArray,
    Uint16Array,
    Int16Array,
    Uint32Array,
    Int32Array,
    Float32Array,
    Float64Array,
    DataView,
  ];

  const LARGE = 65536;
  // Set anew at the start of each `encode` or `decode`, which run through without waiting, so the
  // nested calls needn't pass them on.
  let parts: Uint8Array[] | undefined;
  let arrived: ArrayBuffer | undefined;

  const mark = (kind: string, value?: unknown) => ({ [MARK]: kind, value });

  /** A text, or the place among the parts. */
  function packBytes(bytes: Uint8Array): string | number[] {
    if (!parts || bytes.length < LARGE) return base64.fromBytes(bytes);
    // Places count from the start of all parts joined in order: after a first part of 70000 bytes,
    // one of 80000 gets [70000, 150000]. The part isn't copied, so its bytes must stay unchanged
    // until they are sent.
    const start = parts.reduce((sum, { length }) => sum + length, 0);
    parts.push(bytes);
    return [start, start + bytes.length];
  }

  function unpackBytes(content: string | [number, number]): Uint8Array {
    if (typeof content === 'string') return base64.toBytes(content);
    return new Uint8Array(arrived?.slice(...content) ?? []);
  }

  function packObject(value: object): unknown {
    // Unlike `map`, this also visits the holes of an array, which then arrive as undefined instead
    // of null.
    if (Array.isArray(value)) return Array.from(value, pack);
    if (value instanceof Date) return mark('date', value.getTime());
    if (value instanceof Map)
      return mark(
        'map',
        Array.from(value, (pair) => pair.map(pack)),
      );
    if (value instanceof Set) return mark('set', Array.from(value, pack));
    if (value instanceof ArrayBuffer) return mark('buffer', packBytes(new Uint8Array(value)));
    if (ArrayBuffer.isView(value)) {
      // Takes only the section that the view covers, not the whole buffer behind it.
      const bytes = new Uint8Array(value.buffer, value.byteOffset, value.byteLength);
      const kind = views.findIndex((View) => value instanceof View);
      return mark(`view${Math.max(0, kind)}`, packBytes(bytes));
    }
    if (value instanceof Error) return mark('error', [value.name, value.message]);
    const packed = Object.fromEntries(
      Object.entries(value).map(([name, item]) => [name, pack(item)]),
    );
    // A record that has the mark as a key of its own would be mistaken for a packed value, so it
    // travels as a list of pairs.
    return MARK in packed ? mark('object', Object.entries(packed)) : packed;
  }

  function pack(value: unknown): unknown {
    if (value === undefined) return mark('nothing');
    if (typeof value === 'bigint') return mark('bigint', String(value));
    // JSON would turn NaN and the infinities into null, and -0 into 0. `String(-0)` loses the sign
    // too, hence the literal.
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
    // The bytes may lie within a larger buffer; the copy has one of exactly their length.
    buffer: (content: string) => unpackBytes(content).slice().buffer,
    error: ([name, message]: [string, string]) => Object.assign(new Error(message), { name }),
    object: (entries: [string, unknown][]) =>
      Object.fromEntries(entries.map(([name, item]) => [name, unpack(item)])),
  };

  function unpackView(kind: number, content: string): unknown {
    const bytes = unpackBytes(content);
    if (kind === 0) return bytes;
    const View = views[kind] ?? Uint8Array;
    // Given the bytes themselves, a Float32Array would make one number of each byte. It needs
    // their buffer, copied so that it starts at offset 0 and fits exactly.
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
    // Views carry their number in the kind, so they are handled before the table is asked.
    if (kind.startsWith('view')) return unpackView(Number(kind.slice(4)), content);
    return unpackers[kind]?.(content);
  }

  return {
    encode(value, into) {
      parts = into;
      return JSON.stringify(pack(value));
    },
    decode(text, from) {
      arrived = from;
      return unpack(JSON.parse(text));
    },
  };
}
