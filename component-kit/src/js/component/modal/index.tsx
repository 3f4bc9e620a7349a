/*
 * Offers one dialog in two ways: `Modal` is the component itself, with calls attached that open a
 * dialog at once. Each call mounts into a new `ShowDom` and returns it, so the caller can take the
 * dialog away through `remove`.
 */
import { ShowDom } from '../super-dom';
import { Confirm, type ConfirmProps, type ConfirmType } from './confirm';
import { DialogLayer, type ModalProps } from './dialog';

export type { ConfirmProps } from './confirm';
export type { ModalButton, ModalProps, OnClickKey } from './dialog';

function show(props: ModalProps): ShowDom {
  const host = new ShowDom();
  // `rdom` and `visible` come after the spread, so values in `props` can't replace them.
  host.init(
    <DialogLayer {...props} rdom={host} visible>
      {props.content}
    </DialogLayer>,
  );
  return host;
}

const confirmOf =
  (type: ConfirmType) =>
  ({ title, content, btn, onClickKey, isUncalled }: ConfirmProps): ShowDom => {
    const host = new ShowDom();
    host.init(
      <Confirm
        type={type}
        title={title}
        content={content}
        btn={btn}
        onClickKey={onClickKey}
        isUncalled={isUncalled}
        rdom={host}
      />,
    );
    return host;
  };

/** A dialog: an element whose owner controls `visible`, or opened at once by one of the calls. */
export const Modal = Object.assign(DialogLayer, {
  show,
  success: confirmOf('success'),
  error: confirmOf('error'),
  warning: confirmOf('warning'),
});
