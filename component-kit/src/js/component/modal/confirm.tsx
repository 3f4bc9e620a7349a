import { type ReactNode, useId, useState } from 'react';
import { pageWord } from '../../config/page';
import { prefix } from '../../config/prefix';
import { Icon } from '../icon';
import type { ShowDom } from '../super-dom';
import { DialogLayer, type ModalButton, type OnClickKey } from './dialog';

const prefixConfirm = `${prefix}-confirm`;

export type ConfirmType = 'success' | 'error' | 'warning';

export interface ConfirmProps {
  title?: ReactNode;
  content?: ReactNode;
  btn?: readonly ModalButton[];
  onClickKey?: OnClickKey;
  /** The dialog opens by itself, as in `ModalProps`. */
  isUncalled?: boolean;
}

const standardButtons = (): ModalButton[] => [
  { txt: pageWord('button', 'yes', '确定'), type: 'primary' },
];

/** A dialog without head: an icon, a title and a text. */
export function Confirm(
  props: ConfirmProps & { type: ConfirmType; maskClosable?: boolean; rdom?: ShowDom },
) {
  const {
    type,
    title,
    content,
    btn = standardButtons(),
    onClickKey,
    maskClosable,
    rdom,
    isUncalled,
  } = props;
  const [visible, setVisible] = useState(true);
  const titleId = useId();

  // The callback's answer closes this dialog but is kept from the one inside, which then decides by
  // its own rules: a button always closes it.
  const decide: OnClickKey = (key, event, close) => {
    const answer = onClickKey ? onClickKey(key, event, close) : close;
    if (answer !== undefined && !answer) return;
    rdom?.remove();
    setVisible(false);
  };

  return (
    <DialogLayer
      role="alertdialog"
      aria-labelledby={titleId}
      title={null}
      visible={visible}
      btn={btn}
      maskClosable={maskClosable}
      rdom={rdom}
      isUncalled={isUncalled}
      onClickKey={decide}
    >
      <div className={`${prefixConfirm} ${prefixConfirm}__${type}`}>
        <div id={titleId} className={`${prefixConfirm}--title`}>
          <Icon type={type} className={`${prefixConfirm}--icon`} />
          {title}
        </div>
        <div className={`${prefixConfirm}--body`}>{content}</div>
      </div>
    </DialogLayer>
  );
}
