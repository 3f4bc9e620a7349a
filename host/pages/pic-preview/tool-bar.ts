import { find, iconButton } from '../dom';
import type { TextFinder } from './text-finder';
import type { Viewer } from './viewer';

const STEP = 1.2;

export function addTools(viewer: Viewer, text: TextFinder, save: (url: string) => void): void {
  const { picture } = viewer;
  const tool = (icon: string, title: string, act: () => void) =>
    iconButton(icon, title, () => picture.glide(act));

  const textButton = iconButton('read-text', '提取文字', () => text.toggle());
  text.onToggle = (isOpen) => {
    textButton.ariaPressed = String(isOpen);
  };
  find('.tools').append(
    tool('zoom-in', '放大', () => picture.zoom(STEP)),
    tool('zoom-out', '缩小', () => picture.zoom(1 / STEP)),
    tool('natural', '原尺寸', () => picture.showNaturalSize()),
    tool('fit', '自适应', () => picture.fit('a')),
    tool('fit-width', '适合宽度', () => picture.fit('w')),
    tool('fit-height', '适合高度', () => picture.fit('h')),
    tool('turn-right', '顺时针旋转', () => picture.turn(90)),
    tool('turn-left', '逆时针旋转', () => picture.turn(-90)),
    tool('mirror', '左右翻转', () => picture.flip('x')),
    tool('flip', '上下翻转', () => picture.flip('y')),
    textButton,
    iconButton('save', '保存', () => save(viewer.url)),
  );
}
