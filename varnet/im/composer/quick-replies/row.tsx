/*
 * Draws one list entry with its text and the tools to edit and delete it; what these do is up to
 * the callbacks. With `onClick` the text is a button, without it plain text. `isFixed` turns off
 * both tools, but not a click on the text.
 */
import { getText } from '../../../shared/lang';
import { ToolButton } from '../../../shared/widgets/tool-button';

interface EditableRowProps {
  text: string;
  /** Nothing can be changed here. */
  isFixed?: boolean;
  onClick?(): void;
  onEdit(): void;
  onRemove(): void;
}

/** A reply, or a class of them, with what can be done to it. */
export function EditableRow({
  text,
  isFixed = false,
  onClick,
  onEdit,
  onRemove,
}: EditableRowProps) {
  const tool = (icon: string, title: string, act: () => void) => (
    <ToolButton
      icon={icon}
      className={isFixed ? 'off' : undefined}
      title={title}
      disabled={isFixed}
      onClick={act}
    />
  );
  // Without this, an empty text would leave a row with nothing to see. The callbacks get no text,
  // so the placeholder stays in the display.
  const shown = text || getText('quickReply.damaged', '[数据异常]');
  return (
    <li>
      {onClick ? (
        <button type="button" className="reply-words" title={shown} onClick={onClick}>
          {shown}
        </button>
      ) : (
        <span className="reply-words" title={shown}>
          {shown}
        </span>
      )}
      {tool('iconbianjiqunming', getText('quickReply.editRow', '编辑'), onEdit)}
      {tool('delete', getText('quickReply.removeRow', '删除'), onRemove)}
    </li>
  );
}
