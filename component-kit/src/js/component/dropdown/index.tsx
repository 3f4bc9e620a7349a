import type { CSSProperties, MouseEvent, ReactNode, Ref } from 'react';
import type { Placement } from '../floating/position';
import type { LayerProps } from '../super-dom';

export interface DropdownProps {
  trigger?: 'hover' | 'click' | 'contextMenu';
  placement?: Placement;
  overlay?: ReactNode;
  overlayProps?: Pick<LayerProps, 'animProps'> & { className?: string; style?: CSSProperties };
  /** When given, it alone decides whether the overlay shows. */
  visible?: boolean;
  defaultVisible?: boolean;
  onVisibleChange?: (visible: boolean) => void;
  disabledEscEvt?: boolean;
  getContainer?: LayerProps['getContainer'];
  className?: string;
  style?: CSSProperties;
  onClick?: (event: MouseEvent) => void;
  onMouseEnter?: (event: MouseEvent) => void;
  onMouseLeave?: (event: MouseEvent) => void;
  onContextMenu?: (event: MouseEvent) => void;
  children?: ReactNode;
  ref?: Ref<DropdownHandle>;
}

export interface DropdownHandle {
  dom: {
    /** Without an argument it toggles. */
    onSetOverlay(shown?: boolean): void;
    hide(): void;
  } | null;
}

export function Dropdown(_props: DropdownProps): ReactNode {
  return null;
}
