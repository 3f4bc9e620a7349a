import { find, iconButton } from '../dom';
import type { TextFinder } from './text-finder';
import type { Viewer } from './viewer';

const STEP = 1.2;

export function addTools(viewer: Viewer, text: TextFinder, save: (url: string) => void): void {
  const { picture } = viewer;
  const tool = (icon: string, title: string, act: () => void) =>
    Object.assign(iconButton(icon, title, act), { className: 'tool' });
  const change = (icon: string, title: string, act: () => void) =>
    tool(icon, title, () => picture.glide(act));

  const textButton = tool('read-text', '提取文字', () => text.toggle());
  text.onToggle = (isOpen) => {
    textButton.ariaPressed = String(isOpen);
  };
  find('.tools').append(
    change('zoom-in', '放大', () => picture.zoom(STEP)),
    change('zoom-out', '缩小', () => picture.zoom(1 / STEP)),
    change('natural', '原尺寸', () => picture.showNaturalSize()),
    change('fit', '自适应', () => picture.fit('a')),
    change('fit-width', '适合宽度', () => picture.fit('w')),
    change('fit-height', '适合高度', () => picture.fit('h')),
    change('turn-right', '顺时针旋转', () => picture.turn(90)),
    change('turn-left', '逆时针旋转', () => picture.turn(-90)),
    change('mirror', '左右翻转', () => picture.flip('x')),
    change('flip', '上下翻转', () => picture.flip('y')),
    textButton,
    tool('save', '保存', () => save(viewer.url)),
  );
}
