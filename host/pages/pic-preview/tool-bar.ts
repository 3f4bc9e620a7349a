/*
 * Fills the tool bar with buttons that act on the picture, the text finder and the saving. Buttons
 * that change the picture run through its glide, so the change is animated; reading text and
 * saving run directly.
 */
import { find, iconButton } from '../dom';
import { mark, type Word } from './speech';
import type { TextFinder } from './text-finder';
import type { Viewer } from './viewer';

/**
 * Zooming out uses 1 / STEP, so one step in and one step out cancel each other.
 */
const STEP = 1.2;

export function addTools(viewer: Viewer, text: TextFinder, save: (url: string) => void): void {
  const { picture } = viewer;
  const tool = (icon: string, name: Word, act: () => void) =>
    mark(Object.assign(iconButton(icon, act), { className: 'tool' }), 'title', name);
  // The action must change the picture synchronously, because glide measures it right before and
  // right after the call.
  const change = (icon: string, name: Word, act: () => void) =>
    tool(icon, name, () => picture.glide(act));

  const textButton = tool('read-text', 'readText', () => text.toggle());
  // The finder also closes its panel when the picture changes, so the pressed state follows this
  // callback and not the click.
  text.onToggle = (isOpen) => {
    textButton.ariaPressed = String(isOpen);
  };
  find('.tools').append(
    change('zoom-in', 'zoomIn', () => picture.zoom(STEP)),
    change('zoom-out', 'zoomOut', () => picture.zoom(1 / STEP)),
    change('natural', 'natural', () => picture.showNaturalSize()),
    change('fit', 'fit', () => picture.fit('a')),
    change('fit-width', 'fitWidth', () => picture.fit('w')),
    change('fit-height', 'fitHeight', () => picture.fit('h')),
    change('turn-right', 'turnRight', () => picture.turn(90)),
    change('turn-left', 'turnLeft', () => picture.turn(-90)),
    change('mirror', 'mirror', () => picture.flip('x')),
    change('flip', 'flip', () => picture.flip('y')),
    textButton,
    tool('save', 'save', () => save(viewer.url)),
  );
}
