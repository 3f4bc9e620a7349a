/*
 * Turns the host's calls for message boxes and file choosers into questions for one replaceable
 * answerer, and its answers into the results that Electron's callers expect. Each method sorts out
 * the optional window, awaits the answer and translates it: to a button's index for a message box,
 * to paths for the choosers. A chooser that gets no path reports that it was cancelled.
 */
import { BrowserWindow } from './window';

export type Question =
  | { kind: 'message'; window?: BrowserWindow; options: Electron.MessageBoxOptions }
  | { kind: 'open'; window?: BrowserWindow; options: Electron.OpenDialogOptions }
  | { kind: 'save'; window?: BrowserWindow; options: Electron.SaveDialogOptions };

/** A button's index or label for a message box, paths for the choosers; nothing cancels. */
export type Answer = number | string | string[] | undefined;

type Ask = (question: Question) => Promise<Answer>;

/**
 * Stands in until answerDialogsBy is called, so early questions resolve as cancelled instead of
 * hanging.
 */
const cancelEverything: Ask = async () => undefined;

let ask = cancelEverything;

/** Says who answers the system's dialogs, since Chromium has none to show. */
export function answerDialogsBy(answerer: Ask): void {
  ask = answerer;
}

/**
 * The window may be left out, so the type of the first argument decides which of the two it is.
 */
const split = <Options>(first: BrowserWindow | Options, second?: Options) =>
  first instanceof BrowserWindow
    ? { window: first, options: second ?? ({} as Options) }
    : { options: first };

function buttonIndex(answer: Answer, options: Electron.MessageBoxOptions): number {
  const labels = options.buttons ?? [];
  if (typeof answer === 'number') return answer;
  // With the buttons ['Save', 'Discard'], the answer 'Discard' gives 1.
  if (typeof answer === 'string') return labels.indexOf(answer);
  // No answer counts as the cancel button, or as the first one if the options name none.
  return options.cancelId ?? 0;
}

const paths = (answer: Answer): string[] =>
  Array.isArray(answer) ? answer : typeof answer === 'string' ? [answer] : [];

export const dialog = {
  async showMessageBox(
    first: BrowserWindow | Electron.MessageBoxOptions,
    second?: Electron.MessageBoxOptions,
  ): Promise<Electron.MessageBoxReturnValue> {
    const question: Question = { kind: 'message', ...split(first, second) };
    const response = buttonIndex(await ask(question), question.options);
    return { response, checkboxChecked: false };
  },

  async showOpenDialog(
    first: BrowserWindow | Electron.OpenDialogOptions,
    second?: Electron.OpenDialogOptions,
  ): Promise<Electron.OpenDialogReturnValue> {
    const filePaths = paths(await ask({ kind: 'open', ...split(first, second) }));
    return { canceled: filePaths.length === 0, filePaths };
  },

  async showSaveDialog(
    first: BrowserWindow | Electron.SaveDialogOptions,
    second?: Electron.SaveDialogOptions,
  ): Promise<Electron.SaveDialogReturnValue> {
    // Just the first path counts, and an empty one means cancelled.
    const [filePath = ''] = paths(await ask({ kind: 'save', ...split(first, second) }));
    return { canceled: filePath === '', filePath };
  },
};
