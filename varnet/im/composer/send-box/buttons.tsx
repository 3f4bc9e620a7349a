/*
 * Draws the send button with its menu, in one form for a new message and in another while a sent
 * one is edited. `Split` gives both the same shape: a main button that submits and an arrow that
 * opens further choices. Nothing is kept here: the hot key and the submitting belong to the
 * caller, while the edit's state is in the store and the words are in the global editor.
 */
import { Button, Dropdown, Menu } from 'component-kit';
import type { ReactNode } from 'react';
import { getText } from '../../../shared/lang';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { store } from '../../store';
import { hotKeyHint, hotKeyName, hotKeys, type SendHotKey } from './hot-key';

interface SplitProps {
  title: string;
  more: string;
  /** Entries of a menu, which closes with a click on any. */
  menu: ReactNode;
  menuClass?: string;
  onClick(): void;
}

/**
 * The main action and the menu are separate buttons, so a click on the arrow never submits. It has
 * only an icon, hence `more` as both its tooltip and its accessible name.
 */
function Split({ title, more, menu, menuClass, onClick }: SplitProps) {
  return (
    <div className="button-box">
      <Button type="primary" onClick={onClick}>
        {title}
      </Button>
      <Dropdown
        trigger="click"
        placement="topRight"
        overlay={<Menu className={menuClass}>{menu}</Menu>}
      >
        <button
          type="button"
          className="kv-button kv-button--primary"
          title={more}
          aria-label={more}
          aria-haspopup="menu"
        >
          <SvgIcon type="iconanniuzhongxiala" />
        </button>
      </Dropdown>
    </div>
  );
}

interface SendProps {
  hotKey: SendHotKey;
  onHotKey(key: SendHotKey): void;
  submit(): void;
}

/**
 * A choice is just reported through `onHotKey`; the mark and the hint follow when the caller
 * passes the new `hotKey` back. `null`, Enter alone, is a choice like the others, so its key is
 * made a string and its label has a wording of its own.
 */
export const SendButtons = ({ hotKey, onHotKey, submit }: SendProps) => (
  <>
    <span className="send-btn-tips">{hotKeyHint(hotKey)}</span>
    <Split
      title={getText('messagePage.footer.button.send', '发送')}
      more={getText('sendBox.ways', '发送方式')}
      onClick={submit}
      menuClass="send-ways"
      menu={hotKeys().map((key) => (
        <Menu.Item key={String(key)} onClick={() => onHotKey(key)}>
          <i className={key === hotKey ? 'is-chosen' : undefined} />
          {key === null
            ? getText('sendBox.byEnter', 'Enter 键发送')
            : getText('sendBox.byKeys', '$0 发送', [hotKeyName(key)])}
        </Menu.Item>
      ))}
    />
  </>
);

/** Ends the edit here. Its words aren't offered at the message either, if they were refused before. */
function endEdit(id: string, end: () => void): void {
  // An edit in another stage, or one the store doesn't know, is left as it is. `end` runs in
  // either case: the two menu entries pass what to do with the editor, one emptying it and the
  // other clearing just its edit info.
  if (store.state.message.edits.get(id)?.stage === 'refused') store.action.message.dropEdit(id);
  end();
}

interface EditProps {
  hotKey: SendHotKey;
  /** The message that is edited. */
  id: string;
  submit(): void;
}

/** While a sent message is edited. */
export function EditButtons({ hotKey, id, submit }: EditProps) {
  // Shared by the hint, which is itself a button, and the last entry of the menu.
  const goThere = () => store.action.message.goToMessage(id);
  // The hint names the keys that confirm, such as 'Enter' for `null`.
  const hint = getText('sendBox.editing', '正在进行消息编辑，$0确定编辑', [hotKeyName(hotKey)]);
  return (
    <>
      <button
        type="button"
        className="send-btn-tips"
        title={getText('sendBox.editingTip', '点击这里可以定位到正在编辑的目标消息')}
        onClick={goThere}
      >
        {hint}
      </button>
      <Split
        title={getText('sendBox.edit', '确定编辑')}
        more={getText('sendBox.more', '更多')}
        onClick={submit}
        menu={
          <>
            <Menu.Item onClick={() => endEdit(id, () => window._msgInputCom?.empty())}>
              {getText('sendBox.cancelEdit', '取消编辑并清空')}
            </Menu.Item>
            <Menu.Item onClick={() => endEdit(id, () => window._msgInputCom?.clearModifyInfo())}>
              {getText('sendBox.asNew', '转为新消息发送')}
            </Menu.Item>
            <Menu.Item onClick={goThere}>{getText('sendBox.goThere', '定位到目标消息')}</Menu.Item>
          </>
        }
      />
    </>
  );
}
