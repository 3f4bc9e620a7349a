import { encode } from 'jpeg-js';
import { PNG } from 'pngjs';
import { expect, test } from 'vitest';
import { nativeImage } from './native-image';

/** Red on the left, clear on the right. */
function halves(width: number, height: number): Buffer {
  const png = new PNG({ width, height });
  for (let at = 0; at < png.data.length; at += 4) {
    const isLeft = (at / 4) % width < width / 2;
    png.data.set(isLeft ? [255, 0, 0, 255] : [0, 0, 0, 0], at);
  }
  return PNG.sync.write(png);
}

function icon(picture: Buffer): Buffer {
  const head = Buffer.alloc(22);
  head.writeUInt16LE(1, 2);
  head.writeUInt16LE(1, 4);
  head.writeUInt32LE(picture.length, 14);
  head.writeUInt32LE(head.length, 18);
  return Buffer.concat([head, picture]);
}

test('pictures are read, scaled and written again', () => {
  const image = nativeImage.createFromBuffer(icon(halves(40, 20)));
  expect(image.getSize()).toEqual({ width: 40, height: 20 });
  const small = image.resize({ width: 4 });
  expect(small.getSize()).toEqual({ width: 4, height: 2 });
  const { data } = PNG.sync.read(small.toPNG());
  expect([...data.subarray(0, 4), ...data.subarray(12, 16)]).toEqual([255, 0, 0, 255, 0, 0, 0, 0]);
  const photo = encode({ width: 8, height: 8, data: Buffer.alloc(256) }).data;
  expect(nativeImage.createFromBuffer(photo).getSize()).toEqual({ width: 8, height: 8 });
});

test('what is no picture, or half of one, is an empty image', () => {
  const broken = [Buffer.from('text'), halves(40, 20).subarray(0, 60), Buffer.from([0, 0, 1, 0])];
  expect(broken.map((bytes) => nativeImage.createFromBuffer(bytes).isEmpty())).toEqual([
    true,
    true,
    true,
  ]);
  expect(nativeImage.createFromPath('/nowhere.png').isEmpty()).toBe(true);
});
