import type { EditorCore } from './core';
import type { Run } from './history';
import { isEmoji, isGuard, isMention, isPicture } from './nodes';

const TYPING_MS = 1000;

interface Commands {
  undo(): void;
  redo(): void;
  insertText(text: string): void;
}

/** What the browser would do past the editor. */
const instead: Readonly<Record<string, (commands: Commands) => void>> = {
  historyUndo: ({ undo }) => undo(),
  historyRedo: ({ redo }) => redo(),
  insertParagraph: ({ insertText }) => insertText('\n'),
  insertLineBreak: ({ insertText }) => insertText('\n'),
  formatBold() {},
  formatItalic() {},
  formatUnderline() {},
};

/** An input method still works on the text: nobody else may touch it until the composition ends. */
const isComposition = ({ inputType }: InputEvent): boolean => inputType === 'insertCompositionText';

function runOf({ inputType, data }: InputEvent): Run | undefined {
  if (inputType === 'insertText' && data) return /\s/.test(data) ? 'blank' : 'word';
  return inputType.startsWith('deleteContent') ? 'delete' : undefined;
}

/** On which side of a guard the caret must stand, so that the key reaches what is behind it. */
const sides: Readonly<Record<string, number>> = {
  ArrowLeft: 0,
  Backspace: 0,
  ArrowRight: 1,
  Delete: 1,
};

function stepOverGuard(area: HTMLElement, { key }: KeyboardEvent): void {
  const side = sides[key];
  const selection = getSelection();
  if (side === undefined || !selection) return;
  const { focusNode, focusOffset, isCollapsed } = selection;
  const node =
    focusNode === area ? area.childNodes[side === 0 ? focusOffset - 1 : focusOffset] : focusNode;
  if (!isGuard(node)) return;
  if (isCollapsed) selection.collapse(node, side);
  else selection.extend(node, side);
}

/** Follows the keyboard and the mouse in the editing area. Answers how to stop that. */
export function followTyping(core: EditorCore, commands: Commands) {
  const { area, caret, history } = core;
  const stop = new AbortController();
  /** Milliseconds. Timers run in a worker: one for each key would cost two messages. */
  let typedAt = Number.NEGATIVE_INFINITY;

  const on = <Name extends keyof HTMLElementEventMap>(
    name: Name,
    listener: (event: HTMLElementEventMap[Name]) => void,
  ): void => area.addEventListener(name, listener, { signal: stop.signal });

  function endTyping(): void {
    typedAt = Number.NEGATIVE_INFINITY;
  }

  on('beforeinput', (event) => {
    if (isComposition(event)) return;
    const command = instead[event.inputType];
    if (!command) return history.begin();
    event.preventDefault();
    command(commands);
  });
  on('input', (event) => {
    typedAt = performance.now();
    if (!(event instanceof InputEvent)) return;
    if (isComposition(event)) core.draft.saveSoon();
    else core.changed(undefined, runOf(event));
  });
  on('compositionstart', () => {
    history.begin();
  });
  on('compositionend', () => {
    core.changed();
  });
  on('keydown', (event) => {
    // These keys choose and confirm candidates: an Enter among them sends nothing.
    if (event.isComposing || event.keyCode === 229) return;
    stepOverGuard(area, event);
    core.owner().onKeyDown?.(event);
  });
  on('click', ({ target }) => {
    if (!(target instanceof HTMLElement)) return;
    if (isPicture(target) || isEmoji(target) || isMention(target)) caret.putAfter(target);
  });

  return {
    isTyping: (): boolean => performance.now() - typedAt < TYPING_MS,
    endTyping,
    stop: () => stop.abort(),
  };
}
