import { holdEsc } from 'component-kit/esc';
import type { MessageEditorApi } from '../editor';

let release = (): void => {};

/** Something has been changed since, or the conversation was left: Esc ends nothing here any more. */
export function keepBegun(): void {
  release();
  release = () => {};
}

/** Begins an answer or an edit. As long as nothing is changed, Esc ends it again. */
export function begin(act: (editor: MessageEditorApi) => void): void {
  const editor = window._msgInputCom;
  if (!editor) return;
  const { quote: quoted, modifyInfo: edited } = editor.state;
  act(editor);
  const { quote, modifyInfo } = editor.state;
  if (quote === quoted && modifyInfo === edited) return;
  const end = (): void => {
    keepBegun();
    if (modifyInfo === edited) editor.undo();
    else editor.empty();
  };
  keepBegun();
  release = holdEsc(end, 'MessageBegun');
}
