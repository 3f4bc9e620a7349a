import { app, dialog } from 'electron';
import { words } from '../../language';

interface DialogOptions {
  message: string;
  title?: string;
  buttons?: string[];
  defaultId?: number;
  cancelId?: number;
}

/** Asks in a box that belongs to no window, and answers the label of the button pressed. */
export async function showDialog({
  message,
  title = '',
  buttons = [words().host.dialog.confirm, words().button.no],
  defaultId = 0,
  cancelId = 1,
}: DialogOptions): Promise<string | undefined> {
  await app.whenReady();
  const { response } = await dialog.showMessageBox({
    type: 'info',
    message,
    title,
    buttons,
    defaultId,
    cancelId,
  });
  return buttons[response];
}

let told: Promise<string | undefined> | undefined;

/** Links from outside can cause any number of them: while one stands, further ones are dropped. */
export function tell(message: string): Promise<string | undefined> {
  told ??= showDialog({ message, buttons: [words().host.dialog.know] }).finally(() => {
    told = undefined;
  });
  return told;
}
