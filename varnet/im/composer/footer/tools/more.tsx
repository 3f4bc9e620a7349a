import { Dropdown, type DropdownHandle, Menu } from 'component-kit';
import { type ReactNode, useRef } from 'react';
import { SvgIcon } from '../../../../shared/svg-icon';

interface MoreProps {
  title: string;
  /** Is handed what closes the menu. */
  children(close: () => void): ReactNode;
}

/** The small arrow beside a tool, with the tool's other choices. */
export function More({ title, children }: MoreProps) {
  const menu = useRef<DropdownHandle>(null);
  return (
    <Dropdown
      ref={menu}
      trigger="click"
      placement="topLeft"
      overlay={<Menu>{children(() => menu.current?.dom?.hide())}</Menu>}
    >
      <button type="button" className="tool more" title={title} aria-haspopup="menu">
        <SvgIcon type="iconanniuzhongxiala" />
      </button>
    </Dropdown>
  );
}

interface CheckItemProps {
  checked: boolean;
  onClick(): void;
  children: ReactNode;
}

/** A choice that is on or off. */
export const CheckItem = ({ checked, onClick, children }: CheckItemProps) => (
  <Menu.Item className="check-item" onClick={onClick}>
    <span className={`checkbox-box${checked ? ' checkbox-box-checked' : ''}`}>
      {checked && <SvgIcon type="check" />}
    </span>
    {children}
  </Menu.Item>
);
