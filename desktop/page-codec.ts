import { makeCodec } from './page/codec';

/** The host's end of the values that travel between it and its pages. */
export const codec = makeCodec({
  fromBytes: (bytes) =>
    Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('base64'),
  toBytes: (text) => new Uint8Array(Buffer.from(text, 'base64')),
});
