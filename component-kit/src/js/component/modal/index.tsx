import type { CSSProperties, HTMLAttributes, ReactElement, ReactNode, SyntheticEvent } from 'react';
import type { ButtonProps } from '../button';
import { type LayerProps, ShowDom, SuperDom } from '../super-dom';

export interface ModalButton extends Omit<ButtonProps, 'onClick' | 'children' | 'ref'> {
  txt?: ReactNode;
  /** Wins over `txt`. */
  text?: ReactNode;
  key?: string;
}

/**
 * Told how the user ends a dialog: "-1" close icon or Esc, "-2" mask, else the number of the button.
 * No answer leaves the decision to the dialog; any other closes it when true.
 */
export type OnClickKey = (
  key: string,
  event: SyntheticEvent | undefined,
  close: boolean,
) => unknown;

export interface ModalMaskProps {
  className?: string;
  style?: CSSProperties;
  opacity?: number | string;
  onClick?: (event: SyntheticEvent) => void;
}

export interface ModalProps
  extends Omit<HTMLAttributes<HTMLDivElement>, 'title' | 'content'>,
    LayerProps {
  title?: ReactNode;
  closable?: boolean;
  maskClosable?: boolean;
  btn?: readonly ModalButton[] | null;
  footer?: ReactElement | null;
  onClickKey?: OnClickKey | null;
  maskProps?: ModalMaskProps;
  content?: ReactNode;
}

export interface ConfirmProps {
  title?: ReactNode;
  content?: ReactNode;
  btn?: readonly ModalButton[];
  onClickKey?: OnClickKey;
}

function Dialog(_props: ModalProps): ReactNode {
  return null;
}

const show = (_props: ModalProps): ShowDom => new ShowDom();
const confirm = (_props: ConfirmProps): ShowDom => new ShowDom();

export const Modal = Object.assign(SuperDom(Dialog), {
  show,
  success: confirm,
  error: confirm,
  warning: confirm,
});
