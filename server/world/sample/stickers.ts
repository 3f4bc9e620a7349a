/*
 * Registers the cat pictures as files of the world and adds them, behind one moving cat, as a
 * single sticker set.
 */
import { readFileSync } from 'node:fs';
import { stickerSetsOf } from '../stickers';
import type { World } from '../world';
import { sampleFile } from './media';

/** A cat for most things that people have to say. */
const CAT = {
  good: '真棒',
  love: '爱了',
  party: '庆祝',
  coffee: '喝一杯',
  wow: '哇',
  cry: '哭哭',
  sleepy: '困了',
};

const SIZE = { width: 160, height: 160 };

export function addStickers(world: World): void {
  // The key good reads media/cat/good.png and registers sticker-cat-good, so a new key needs a PNG
  // of the same name, or the read throws.
  const drawn = Object.entries(CAT).map(([key, name]) => {
    const content = readFileSync(new URL(`./media/cat/${key}.png`, import.meta.url));
    const file = world.files.addMade(`sticker-cat-${key}`, `${name}.png`, 'image/png', content);
    return { file, name, ...SIZE };
  });
  const moving = { file: sampleFile(world, 'cat'), name: '你好', ...SIZE };
  stickerSetsOf(world).push({ name: '小橘', stickers: [moving, ...drawn] });
}
