/*
 * Draws one class as a row of the table in the dialog, with buttons to rename it, choose its
 * conversations, show or hide it and remove it. The row stores nothing itself: each change goes up
 * through `onChange` or `onRemove` into the draft that the dialog saves later. `Action` is the
 * common button, and it also handles what a class doesn't allow.
 */
import { classNames } from 'component-kit/class-names';
import type { ReactNode } from 'react';
import { getText } from '../../../shared/lang';
import { confirmDialog } from '../../../shared/widgets/dialogs';
import { toast } from '../../../shared/widgets/toast';
import { ToolButton } from '../../../shared/widgets/tool-button';
import { chooseConvClassSessions } from './choose-sessions';
import { type ClassDraft, isShown, nameOf } from './classes';
import { showConvClassNameModal } from './name-dialog';

const SECONDS = 3;

export const tellError = (content: string) => toast.error({ content, duration: SECONDS });

interface ActionProps {
  icon: string;
  title: string;
  /** Why it can't be done. A click says it too. */
  refusal?: string | false;
  isOn?: boolean;
  onClick(): unknown;
}

/**
 * A refused action is marked with `aria-disabled` and not `disabled`, so that the click still
 * arrives and can tell the reason. The reason also takes the place of the title.
 */
const Action = ({ icon, title, refusal, isOn, onClick }: ActionProps) => (
  <ToolButton
    icon={icon}
    className={classNames(isOn && 'on', refusal && 'off')}
    title={refusal || title}
    aria-pressed={isOn}
    aria-disabled={Boolean(refusal)}
    onClick={() => void (refusal ? tellError(refusal) : onClick())}
  />
);

interface ManagerRowProps {
  one: ClassDraft;
  /** All classes, whose names can't be used again. */
  list: readonly ClassDraft[];
  isDragged: boolean;
  onChange(fields: Partial<ClassDraft>): void;
  onRemove(): void;
  /** What takes hold of the row. */
  handle: ReactNode;
}

/** A class in the dialog for all of them. Those that every user has can only be shown, hidden and moved. */
export function ManagerRow(props: ManagerRowProps) {
  const { one, list, isDragged, onChange, onRemove, handle } = props;
  // An unknown class counts as hidden here, even if its `isShow` is 1.
  const isOn = isShown(one);
  // False for the user's own classes, which `Action` takes as no refusal; otherwise the text of
  // the refusal.
  const noEdit = one.isBuiltin && getText('convClass.noEdit', '系统分组不支持编辑');

  // Sets both names: `nameOf` shows `ui_name`, but for a built-in class only once `name` is
  // filled. `list` is passed along so that the name dialog knows the names in use.
  const rename = () =>
    showConvClassNameModal({
      clsId: one.id,
      clsName: one.ui_name,
      list,
      renameCbk: ({ clsName }) => onChange({ name: clsName, ui_name: clsName }),
    });

  // Anything but "enter" leaves the class alone. Even then it only leaves the draft, and closing
  // the dialog without saving keeps it stored.
  async function remove(): Promise<void> {
    const answer = await confirmDialog({
      title: getText('convClass.removeTitle', '确认删除'),
      content: getText(
        'convClass.removeContent',
        '仅移除分组，分组内的会话不会删除，你可以在全部分组中查找',
      ),
      btnType: 'danger',
    });
    if (answer === 'enter') onRemove();
  }

  // The callback given to `chooseConvClassSessions` keeps the chosen members in the draft; without
  // it they would be stored at once, past the save of the dialog.
  return (
    <tr className={classNames(isDragged && 'is-dragged')}>
      <td>
        <div>
          <span className="one-line" title={nameOf(one)}>
            {nameOf(one)}
          </span>
          <Action
            icon="iconbianjiqunming"
            title={getText('convClass.rename', '修改分组名')}
            refusal={noEdit}
            onClick={rename}
          />
        </div>
      </td>
      <td>
        <Action
          icon="iconshezhi1"
          title={getText('convClass.heads.sessions', '设置会话')}
          refusal={noEdit}
          onClick={() =>
            chooseConvClassSessions(one, (_, conversations) => onChange({ conversations }))
          }
        />
      </td>
      <td>
        <Action
          icon={isOn ? 'iconxuanzhong' : 'iconzhuangtai'}
          title={getText('convClass.heads.shown', '显示在首页')}
          refusal={one.isUnknow && getText('convClass.noShow', '未知分组不能显示在首页')}
          isOn={isOn}
          onClick={() => onChange({ isShow: isOn ? 0 : 1 })}
        />
      </td>
      <td>
        <Action
          icon="delete"
          title={getText('convClass.heads.remove', '删除')}
          refusal={one.isBuiltin && getText('convClass.noRemove', '系统分组不支持删除')}
          onClick={remove}
        />
      </td>
      <td>{handle}</td>
    </tr>
  );
}
