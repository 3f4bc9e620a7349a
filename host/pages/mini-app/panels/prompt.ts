/*
 * Turns an app's options into a panel with an input field. Both buttons hand over what was typed,
 * with 0 for confirm and 1 for cancel, so the caller must look at the index before using the
 * value.
 */
import { fields, list } from '../../../component/util/read';
import { element } from '../../dom';
import { say } from '../speech';
import { words } from '../words';
import type { Panel } from './panels';
import { textOf, titleOf } from './parts';

const USUAL_LENGTH = 200;

export function promptPanel(
  options: unknown,
  close: (buttonIndex: number, value: string) => void,
): Panel {
  const { title, message, buttonLabels, maxLength } = fields(options);
  const [confirm, cancel] = list(buttonLabels).map(words);
  const text = words(message) || say('enter');
  const input = document.createElement('input');
  input.ariaLabel = text;
  // 12.9 becomes 12; 0.5, negative numbers and anything that isn't a number fail the test below
  // and get the usual length.
  const length = Math.floor(Number(maxLength));
  input.maxLength = length > 0 ? length : USUAL_LENGTH;
  const field = element('div', 'field');
  field.append(input);
  return {
    kind: 'prompt',
    title: words(title) || text,
    content: [titleOf(title), textOf(text), field],
    confirm: { label: confirm || say('yes'), act: () => close(0, input.value) },
    cancel: { label: cancel || say('no'), act: () => close(1, input.value) },
  };
}
