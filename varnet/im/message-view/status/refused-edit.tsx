/*
 * Draws a warning button with a menu for an edit that the server has refused. The edit is looked
 * up by message id among the store's edits, and without one nothing appears. Retry and drop act on
 * that kept edit by its id, while editing again hands the stored message to the editor.
 */
import { Dropdown, Menu } from 'component-kit';
import { getText } from '../../../shared/lang';
import { beginningOf, decodeHTML, messageFormat } from '../../../shared/messages';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { store } from '../../store';
import { edit } from '../menu/reedit';

/** Beside a message that says what it said before: the words that the server has refused, and what can be done with them. */
export function RefusedEdit({ id }: { id: string }) {
  const refused = store.state.message.edits.get(id);
  if (!refused) return null;
  const { retryEdit, dropEdit } = store.action.message;
  // Decoded because React shows text literally, so HTML entities would otherwise appear as they
  // are written.
  const words = beginningOf(decodeHTML(messageFormat({ msg: refused.msg }).text));
  const begin = () => {
    // The message may be gone from the store by the time of the click; nothing happens then.
    const message = store.state.message.messageInfo.get(id);
    if (message) edit(message);
  };
  const menu = (
    <Menu className="refused-edit">
      <p className="one-line">{words}</p>
      <Menu.Item onClick={() => void retryEdit(id)}>{getText('button.retry', '重试')}</Menu.Item>
      <Menu.Item onClick={begin}>{getText('messagePage.body.reCallEdit', '重新编辑')}</Menu.Item>
      <Menu.Item onClick={() => dropEdit(id)}>
        {getText('messagePage.status.drop', '丢弃')}
      </Menu.Item>
    </Menu>
  );
  return (
    <Dropdown trigger="click" placement="bottomRight" overlay={menu}>
      <button
        type="button"
        className="status-tool failed"
        title={getText('messagePage.status.notEdited', '编辑未保存')}
        aria-haspopup="menu"
      >
        <SvgIcon type="icon_warning" />
      </button>
    </Dropdown>
  );
}
