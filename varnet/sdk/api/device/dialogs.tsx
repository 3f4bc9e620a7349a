import type { ModalProps, ShowDom } from 'component-kit';
import { getText } from '../../../shared/lang';
import { record, text } from '../../../shared/values/read';
import { promptDialog } from '../../../shared/widgets/dialogs';
import { ofLogin } from '../../../shared/widgets/dialogs/own-layer';
import type { Handler } from '../types';
import { entriesOf, wordsOf } from './words';

const MASK = '-2';

/** Whether the user is in an app. Otherwise its dialogs count as opened without his request. */
const isInApp = (): boolean => document.activeElement?.matches('iframe, webview') === true;

/** Opens a dialog in an app's name. A click beside it doesn't close it, unless `onClickKey` says so. */
export const openDialog = (props: ModalProps): ShowDom =>
  ofLogin.show({ maskClosable: false, isUncalled: !isInApp(), ...props });

const yes = () => getText('button.yes', '确定');
const no = () => getText('button.no', '取消');

/** Two words for two buttons. What the app leaves out has the usual one. */
function labelsOf(labels: unknown): [string, string] {
  const [first, second] = entriesOf(labels);
  return [first || yes(), second || no()];
}

export const alert: Handler = (data) => {
  const { title, message, pre, buttonName } = record(data);
  const words = wordsOf(message);
  if (!words) return { _code: '1' };
  return new Promise<void>((resolve) => {
    openDialog({
      className: 'sdk-dialog',
      title: wordsOf(title),
      content: pre ? <pre>{words}</pre> : words,
      btn: [{ txt: wordsOf(buttonName) || yes(), type: 'primary' }],
      onClickKey: (key) => {
        if (key !== MASK) resolve();
      },
    });
  });
};

export const confirm: Handler = (data) => {
  const { title, message, buttonLabels } = record(data);
  const words = wordsOf(message);
  if (!words) return { _code: '1' };
  const [first, second] = labelsOf(buttonLabels);
  return new Promise((resolve) => {
    openDialog({
      className: 'sdk-dialog',
      title: wordsOf(title),
      content: words,
      btn: [{ txt: first, type: 'primary' }, { txt: second }],
      onClickKey: (key) => {
        if (key !== MASK) resolve({ buttonIndex: key });
      },
    });
  });
};

export const prompt: Handler = (data) => {
  const { title, message, value, buttonLabels } = record(data);
  // A default text that is too long is refused: cut off, it would come back as the user's answer.
  if (wordsOf(value) !== (text(value) ?? '')) return { _code: '1' };
  return promptDialog({
    title: wordsOf(title),
    message: wordsOf(message),
    value: text(value),
    buttonLabels: labelsOf(buttonLabels),
  });
};

export const actionSheet: Handler = (data) => {
  const { title, otherButtons, cancelButton = no() } = record(data);
  const cancel = wordsOf(cancelButton);
  return new Promise((resolve) => {
    const choose = (index: number) => resolve({ buttonIndex: String(index) });
    const entries = entriesOf(otherButtons);
    const dialog = openDialog({
      className: 'sdk-action-sheet',
      title: wordsOf(title),
      content: (
        <ul className="sdk-actionSheet-ul">
          {entries.map((entry, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the entries have nothing but their order
            <li key={index}>
              <button
                type="button"
                onClick={() => {
                  choose(index);
                  dialog.remove();
                }}
              >
                {entry}
              </button>
            </li>
          ))}
        </ul>
      ),
      btn: cancel ? [{ txt: cancel }] : null,
      onClickKey: () => {
        choose(-1);
        return true;
      },
    });
  });
};
