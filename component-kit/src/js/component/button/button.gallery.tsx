/*
 * Shows the button in rows: the filled kinds, the white ones made by `default`, the ghosts, the
 * disabled and loading states, and last the small and large sizes and an icon. `words` gets a
 * Chinese and an English text for each label. No button has an `onClick`, so the page is about
 * looks alone.
 */
import type { Specimen } from '../../../../../gallery/entry';
import { Button } from './index';

export default {
  title: ['按钮', 'Buttons'],
  // The last button of the fourth row has both `loading` and an icon; the spinner takes the icon's
  // place. Buttons without a `type` get no class for a kind and look plain.
  Show: ({ words }) => (
    <>
      <div className="row">
        <Button type="primary">{words('确定', 'OK')}</Button>
        <Button type="default">{words('取消', 'Cancel')}</Button>
        <Button type="danger">{words('解散群聊', 'Dismiss')}</Button>
        <Button type="warning">{words('强制下线', 'Sign out')}</Button>
      </div>
      <div className="row">
        <Button type="primary" default>
          {words('确定', 'OK')}
        </Button>
        <Button type="danger" default>
          {words('解散群聊', 'Dismiss')}
        </Button>
        <Button type="warning" default>
          {words('强制下线', 'Sign out')}
        </Button>
      </div>
      <div className="row">
        <Button type="primary" ghost>
          {words('添加会话', 'Add chat')}
        </Button>
        <Button ghost>{words('更多', 'More')}</Button>
        <Button type="danger" ghost>
          {words('解散群聊', 'Dismiss')}
        </Button>
      </div>
      <div className="row">
        <Button type="primary" disabled>
          {words('不可用', 'Disabled')}
        </Button>
        <Button disabled>{words('不可用', 'Disabled')}</Button>
        <Button type="primary" loading>
          {words('保存中', 'Saving')}
        </Button>
        <Button loading icon="search">
          {words('搜索中', 'Searching')}
        </Button>
      </div>
      <div className="row">
        <Button size="small">{words('更改', 'Change')}</Button>
        <Button icon="group">{words('创建群聊', 'New group')}</Button>
        <Button type="primary" size="large">
          {words('登录', 'Log in')}
        </Button>
      </div>
    </>
  ),
} satisfies Specimen;
