/*
 * Shows checkboxes in their different states, each with a label, and a row of switches below them.
 */
import type { Specimen } from '../../../../../gallery/entry';
import { Switch } from '../switch';
import { Checkbox } from './index';

/**
 * The English text is also the React key and the id that ties a label to its box. It must differ
 * between entries, hence "Disabled too": with equal ids, both labels would lead to the first box.
 */
const choices = [
  { zh: '启用新消息提示音', en: 'Sound for new messages', defaultChecked: true },
  { zh: '折叠长消息', en: 'Fold long messages' },
  { zh: '不可用', en: 'Disabled', disabled: true, defaultChecked: true },
  { zh: '不可用', en: 'Disabled too', disabled: true },
];

export default {
  title: ['选择', 'Choices'],
  Show: ({ words }) => (
    <>
      {choices.map(({ zh, en, ...props }) => (
        <label key={en} htmlFor={en} className="row" style={{ gap: 8 }}>
          <Checkbox id={en} {...props} />
          {words(zh, en)}
        </label>
      ))}
      <div className="row">
        <Switch aria-label="on" defaultChecked />
        <Switch aria-label="off" />
        <Switch aria-label="disabled" disabled />
      </div>
    </>
  ),
} satisfies Specimen;
