import { Dropdown, type DropdownHandle } from 'component-kit';
import { classNames } from 'component-kit/class-names';
import type { ReactElement, Ref } from 'react';

interface ColumnMenuProps {
  ref?: Ref<DropdownHandle>;
  className?: string;
  menuClassName?: string;
  menu: ReactElement;
  /** The item on the column that opens it. */
  children: ReactElement;
}

/** A menu that opens beside the navigation column. */
export const ColumnMenu = (props: ColumnMenuProps) => (
  <Dropdown
    ref={props.ref}
    trigger="click"
    placement="topRightEdge"
    className={classNames('im-main-menu-wrap', props.className)}
    overlayProps={{
      className: classNames('im-main-menu', props.menuClassName),
      animProps: { animConfig: { opacity: [1, 0] }, duration: 150 },
    }}
    overlay={props.menu}
  >
    {props.children}
  </Dropdown>
);
