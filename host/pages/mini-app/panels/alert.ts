/*
 * Turns an app's alert options into a panel, accepting the text and the confirm label under two
 * names each, and reports 0 for confirm and 1 for cancel.
 */
import { fields } from '../../../component/util/read';
import { say } from '../speech';
import { words } from '../words';
import type { Panel } from './panels';
import { textOf, titleOf } from './parts';

export function alertPanel(options: unknown, close: (buttonIndex: number) => void): Panel {
  const { title, message, content, buttonName, confirmText, cancelText } = fields(options);
  const text = words(content) || words(message) || '-';
  // Without this label there is no second button, and Escape has nothing to press.
  const cancel = words(cancelText);
  return {
    kind: 'alert',
    title: words(title) || text,
    content: [titleOf(title), textOf(text)],
    confirm: { label: words(buttonName) || words(confirmText) || say('yes'), act: () => close(0) },
    cancel: cancel ? { label: cancel, act: () => close(1) } : undefined,
  };
}
