import { Dropdown, Menu } from 'component-kit';
import type { ReactNode } from 'react';
import { SvgIcon } from '../../../../shared/widgets/svg-icon';
import { ToolButton } from '../../../../shared/widgets/tool-button';

interface MoreProps {
  title: string;
  /** The entries. A click on one also closes the menu. */
  children: ReactNode;
}

/** The small arrow beside a tool, with the tool's other choices. */
export const More = ({ title, children }: MoreProps) => (
  <Dropdown trigger="click" placement="topLeft" overlay={<Menu>{children}</Menu>}>
    <ToolButton icon="iconanniuzhongxiala" className="more" title={title} aria-haspopup="menu" />
  </Dropdown>
);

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
