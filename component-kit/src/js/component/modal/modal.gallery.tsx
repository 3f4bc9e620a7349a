/*
 * Shows dialogs in both forms: an element whose `visible` is held in state here, and dialogs
 * opened by calls, which live in hosts of their own. The element's body holds a menu and a button
 * that open a further dialog on top of it.
 */
import { useState } from 'react';
import { HOSTILE, type Specimen, type SpecimenProps } from '../../../../../gallery/entry';
import { Button } from '../button';
import { Dropdown } from '../dropdown';
import { Input } from '../input';
import { Menu } from '../menu';
import { Message } from '../message';
import { Modal } from './index';

function Show({ words }: SpecimenProps) {
  const [visible, setVisible] = useState(false);
  const again = () =>
    Modal.show({
      title: words('更改名称', 'Rename'),
      content: <Input aria-label="name" />,
    });
  // The confirm calls pass no `onClickKey`, so a click on their mask closes them; `Modal.show`
  // needs `maskClosable` for that, as the long text has. That text repeats 7 English characters
  // 2000 times, 14,000 in all, to overfill the body.
  return (
    <>
      <div className="row">
        <Button onClick={() => setVisible(true)}>{words('退出群聊', 'Leave group')}</Button>
        <Button
          onClick={() =>
            Modal.warning({
              title: words('您已下线', 'You were signed out'),
              content: words(
                '您的账号于10:42在另一台电脑上登录。如果不是您本人操作，请修改密码。',
                'This account signed in on another computer at 10:42. If that wasn’t you, change your password.',
              ),
              btn: [
                { txt: words('修改密码', 'Change password') },
                { txt: words('重新登录', 'Sign in again'), type: 'primary' },
              ],
            })
          }
        >
          {words('警告', 'Warning')}
        </Button>
        <Button
          onClick={() =>
            Modal.error({ title: words('登录失败', 'Login failed'), content: 'ECONNREFUSED' })
          }
        >
          {words('错误', 'Error')}
        </Button>
        <Button onClick={() => Modal.success({ title: words('密码已修改', 'Password changed') })}>
          {words('成功', 'Success')}
        </Button>
        <Button
          onClick={() =>
            Modal.show({
              title: words('服务条款', 'Terms of service'),
              content: words('条款。', 'Terms. ').repeat(2000),
              maskClosable: true,
            })
          }
        >
          {words('长文', 'Long text')}
        </Button>
        <Button
          onClick={() => {
            // This toast has no timer, so it is still there while the two dialogs open.
            Message.warning({ content: HOSTILE, duration: 0 });
            Modal.error({
              title: HOSTILE,
              content: HOSTILE,
              btn: [{ txt: HOSTILE }, { txt: 'OK' }],
            });
            // Opened last, so its host stands last in the page body and Esc ends it before the one
            // above.
            Modal.show({
              title: HOSTILE,
              content: <Input aria-label="name" value={HOSTILE} readOnly />,
            });
          }}
        >
          {words('怪异文字', 'Hostile text')}
        </Button>
      </div>
      <Modal
        visible={visible}
        title={words('退出群聊', 'Leave group')}
        onClickKey={(key) => {
          // Returns nothing, so the dialog keeps its own rule: a click on the mask ("-2") leaves
          // it open, and the state must then stay true. Any other key closes it, and the state
          // must follow; if it stayed true, the next redraw would bring the dialog back.
          if (key !== '-2') setVisible(false);
        }}
      >
        <p>
          {words(
            '确定退出“桌面端项目组”吗？退出后不再接收此群的消息，聊天记录仍保留在本机。',
            'Leave “Desktop project”? You will get no more messages from it. Your history stays on this computer.',
          )}
        </p>
        <div className="row" style={{ marginTop: 16 }}>
          <Dropdown
            trigger="click"
            overlay={
              <Menu>
                <Menu.Item>{words('保留一年', 'Keep for a year')}</Menu.Item>
                <Menu.Item onClick={again}>{words('更改名称', 'Rename')}</Menu.Item>
              </Menu>
            }
          >
            <Button>{words('聊天记录', 'History')}</Button>
          </Dropdown>
          <Button onClick={again}>{words('另一个对话框', 'Another dialog')}</Button>
        </div>
      </Modal>
    </>
  );
}

export default { title: ['对话框', 'Dialogs'], Show } satisfies Specimen;
