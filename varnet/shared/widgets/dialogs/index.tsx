import './dialogs.css';
import { Input, type ModalButton, type ModalProps, type ShowDom } from 'component-kit';
import type { CSSProperties, ReactNode } from 'react';
import { getText } from '../../lang';
import { ofLogin } from './own-layer';
import { saveByEnter } from './save-by-enter';

const MASK = '-2';
const no = (): ModalButton => ({ txt: getText('button.no', '取消') });
const yes = (): ModalButton => ({ txt: getText('button.yes', '确定'), type: 'primary' });
const know = (): ModalButton => ({ txt: getText('button.know', '我知道了'), type: 'primary' });

const BUTTONS = {
  confirm: () => [no(), yes()],
  /** Where something is destroyed or left: Enter cancels. */
  danger: () => [no(), { ...yes(), type: 'danger' }],
  enter: () => [yes()],
  know: () => [know()],
};

export type ConfirmAnswer = 'enter' | 'cancel';

export interface ConfirmOptions {
  /** What opens the dialog: the kit, unless told otherwise. */
  Modal?: { show(props: ModalProps): ShowDom };
  title?: ReactNode;
  content?: ReactNode;
  btnType?: keyof typeof BUTTONS;
  btn?: readonly ModalButton[];
  zIndex?: CSSProperties['zIndex'];
  maskProps?: ModalProps['maskProps'];
  className?: string;
  /** Whether the dialog opens without a request of the user. */
  isUncalled?: boolean;
}

interface ConfirmCallbacks {
  onEnter?(answer: 'enter'): void;
  onCancel?(answer: 'cancel'): void;
}

/**
 * Asks the user to confirm something. The second button means "enter", every other way out "cancel",
 * also the end of the login.
 * Resolves with the answer, or with callbacks hands out the open dialog.
 */
export function confirmDialog(
  options: ConfirmOptions & { onEnter?: undefined; onCancel?: undefined },
): Promise<ConfirmAnswer>;
export function confirmDialog(options: ConfirmOptions & ConfirmCallbacks): ShowDom;
export function confirmDialog(
  options: ConfirmOptions & ConfirmCallbacks,
): Promise<ConfirmAnswer> | ShowDom {
  const {
    Modal = ofLogin,
    title = getText('confirm.title', '操作确认'),
    content = getText('confirm.content', '确定执行操作吗？'),
    btnType = 'confirm',
    btn = BUTTONS[btnType]?.(),
    onEnter,
    onCancel,
    zIndex,
    maskProps,
    className,
    isUncalled,
  } = options;
  const style = zIndex === undefined ? maskProps?.style : { ...maskProps?.style, zIndex };
  const open = (answer?: (answer: ConfirmAnswer) => void): ShowDom =>
    Modal.show({
      className,
      title,
      content,
      btn,
      maskClosable: false,
      isUncalled,
      maskProps: { ...maskProps, style },
      onClickKey(key) {
        if (key === MASK) return;
        if (key === '1') onEnter?.('enter');
        else onCancel?.('cancel');
        answer?.(key === '1' ? 'enter' : 'cancel');
      },
    });
  if (onEnter || onCancel) return open();
  return new Promise((resolve) => {
    void open(resolve).removePromise?.promise.then(() => resolve('cancel'));
  });
}

interface PromptOptions {
  title?: ReactNode;
  /** Stands above the field. */
  message?: ReactNode;
  value?: string;
  /** The first one enters the text. */
  buttonLabels?: readonly [string, string];
}

interface PromptAnswer {
  /** "0" or "1" for a button, "-1" for the close box and Esc. */
  buttonIndex: string;
  isEnter: boolean;
  /** What the field held, whichever way the dialog was left. */
  value: string;
}

/** Asks the user for one line of text. */
export function promptDialog({
  title,
  message,
  value = '',
  buttonLabels = [getText('button.yes', '确定'), getText('button.no', '取消')],
}: PromptOptions): Promise<PromptAnswer> {
  return new Promise((resolve) => {
    let typed = value;
    const [enter, cancel] = buttonLabels;
    ofLogin.show({
      title,
      content: (
        <label className="prompt-box">
          {message}
          <Input
            ref={(field) => field?.select()}
            defaultValue={value}
            onKeyDown={saveByEnter}
            onChange={({ target }) => {
              typed = target.value;
            }}
          />
        </label>
      ),
      btn: [{ txt: enter, type: 'primary' }, { txt: cancel }],
      maskClosable: false,
      onClickKey(key) {
        if (key !== MASK) resolve({ buttonIndex: key, isEnter: key === '0', value: typed });
      },
    });
  });
}

/** Tells that a feature isn't there on the desktop yet. */
export function showDevelopingNotice(): void {
  ofLogin.show({
    title: getText('messagePage.footer.title', '提示'),
    content: (
      <div className="devel-box">
        <p>
          {getText('messagePageBody.default.text5', '功能待开发，如想体验，建议下载最新手机客户端')}
        </p>
      </div>
    ),
    btn: [know()],
  });
}
