/*
 * Shows a menu with one selected entry, an overlong name, a disabled entry, a divider and a link.
 * The selection works by `key`, so `selectedKeys` must repeat the key of a direct child, here
 * "project".
 */
import type { Specimen } from '../../../../../gallery/entry';
import { Menu } from './index';

export default {
  title: ['菜单', 'Menu'],
  Show: ({ words }) => (
    <Menu selectedKeys={['project']}>
      <Menu.Item key="all">{words('全部会话', 'All chats')}</Menu.Item>
      <Menu.Item key="project">{words('项目与客户', 'Projects and customers')}</Menu.Item>
      <Menu.Item key="long">
        {words(
          '一个名字很长很长很长很长很长很长很长很长的分组',
          'A group with a name that is longer than any menu is wide',
        )}
      </Menu.Item>
      <Menu.Item key="off" className="disabled">
        {words('存储中...', 'Saving...')}
      </Menu.Item>
      <Menu.Divider />
      <Menu.Item key="link">
        <a href="#link">{words('帮助', 'Help')}</a>
      </Menu.Item>
    </Menu>
  ),
} satisfies Specimen;
