/*
 * Shows drop-downs with different triggers, one of them left to the default, and below them a
 * small button for each of the placements it lists. They all share one menu.
 */
import type { Specimen } from '../../../../../gallery/entry';
import { Button } from '../button';
import { placementConfig } from '../floating/position';
import { Menu } from '../menu';
import { Dropdown } from './index';

export default {
  title: ['下拉菜单', 'Drop-downs'],
  Show: ({ words }) => {
    // A React element only describes what to draw, so the same one can serve many drop-downs; each
    // that opens mounts its own menu. `selectedKeys` names the `key` of the entry to mark.
    const menu = (
      <Menu selectedKeys={['project']}>
        <Menu.Item key="all">{words('全部会话', 'All chats')}</Menu.Item>
        <Menu.Item key="project">{words('项目与客户', 'Projects and customers')}</Menu.Item>
        <Menu.Divider />
        <Menu.Item key="add">{words('添加分组', 'Add a list')}</Menu.Item>
      </Menu>
    );
    // The placements come from the list that positions the overlays, without its last entry, and
    // label their own buttons.
    return (
      <>
        <div className="row">
          <Dropdown trigger="click" overlay={menu}>
            <Button>{words('移动到分组', 'Move to')}</Button>
          </Dropdown>
          <Dropdown overlay={menu}>
            <Button>{words('悬停', 'Hover')}</Button>
          </Dropdown>
          <Dropdown trigger="contextMenu" overlay={menu}>
            <Button>{words('右键', 'Right-click')}</Button>
          </Dropdown>
        </div>
        <div className="row">
          {placementConfig.slice(0, -1).map((placement) => (
            <Dropdown key={placement} trigger="click" placement={placement} overlay={menu}>
              <Button size="small">{placement}</Button>
            </Dropdown>
          ))}
        </div>
      </>
    );
  },
} satisfies Specimen;
