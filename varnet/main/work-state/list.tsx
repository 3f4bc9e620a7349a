/*
 * Shows the states as a list, with a button to write a new one and, where the model has
 * autoSyncSwitch set, another for the sync settings. It keeps no state: clicks call the model, and
 * the highlighted line follows from editItem and showAutoSync. Choosing an entry only opens it in
 * the editor; it can become the current one after a submit. Deleting asks first and leaves the
 * change of the list to model.remove.
 */
import { classNames } from 'component-kit/class-names';
import dayjs from 'dayjs';
import { observer } from 'mobx-react';
import type { CSSProperties } from 'react';
import { getText } from '../../shared/lang';
import { confirmDialog } from '../../shared/widgets/dialogs';
import { SvgIcon } from '../../shared/widgets/svg-icon';
import { ToolButton } from '../../shared/widgets/tool-button';
import { noneText } from './editor';
import type { WorkStates } from './model';
import { FOREVER, type WorkState } from './states';

/**
 * The one answer of confirmDialog that deletes; after anything else the state stays.
 */
const ENTER = 'enter';

interface ListProps {
  model: WorkStates;
  /** Of the question before one is deleted. */
  zIndex: CSSProperties['zIndex'];
}

async function askToDelete({ model, zIndex }: ListProps, state: WorkState): Promise<void> {
  const content = (
    <>
      {getText('workState.askDelete', '确定要删除这个工作状态吗？')}
      <br />
      {state.val}
    </>
  );
  if ((await confirmDialog({ content, zIndex, btnType: 'danger' })) === ENTER)
    await model.remove(state);
}

/**
 * Only the current state shows an end, and FOREVER has none. The seconds are added to the time of
 * rendering: 3600 at 14:00 gives 15:00.
 */
function endOf({ isCurrent, expiresIn }: WorkState): string | undefined {
  if (!isCurrent || expiresIn === undefined || expiresIn === FOREVER) return undefined;
  // dayjs prints what is in brackets as it stands. A translation must keep its words inside them,
  // or letters such as D, H or m are replaced by parts of the date.
  const format = getText('workState.end', '[持续至]YYYY年M月D日 HH:mm');
  return dayjs().add(expiresIn, 'second').format(format);
}

const Entry = observer(function Entry({ state, ...list }: ListProps & { state: WorkState }) {
  // model and zIndex stay together in list, as askToDelete needs both.
  const { model } = list;
  const words = state.val || noneText();
  // editItem is a copy, so it is matched by key and not by identity. A new item has no key and
  // matches no entry.
  const isEdited = !model.showAutoSync && model.editItem?.key === state.key;
  const end = endOf(state);
  // The delete button stands beside the choosing button, not within it, so a click on it doesn't
  // open the entry as well.
  return (
    <li className={classNames(isEdited && 'active')}>
      <button type="button" aria-current={state.isCurrent} onClick={() => model.edit(state)}>
        <span className="one-line" title={words}>
          {words}
        </span>
        {state.isSynced && (
          <span
            className="im-tag"
            title={getText('workState.syncedTip', '这是一条由三方系统自动同步过来的状态')}
          >
            {getText('workState.synced', '同步')}
          </span>
        )}
        {end && <small>{end}</small>}
      </button>
      {state.isCurrent && (
        <SvgIcon type="edit_pressed" title={getText('workState.current', '当前状态')} />
      )}
      {state.isOwn && (
        <ToolButton
          icon="delete"
          title={getText('workState.delete', '删除')}
          onClick={() => void askToDelete(list, state)}
        />
      )}
    </li>
  );
});

/** All that can be chosen, and the ways to more. */
export const StateList = observer(function StateList(props: ListProps) {
  const { model } = props;
  // An item without a key is a new one being written, while undefined means that nothing is open;
  // only the first highlights the button.
  const isNew = model.editItem !== undefined && model.editItem.key === undefined;
  return (
    <div className="work-list">
      <ul>
        {model.list.map((state) => (
          <Entry key={state.key} state={state} {...props} />
        ))}
      </ul>
      <button
        type="button"
        className={classNames('panel-link-default', isNew && !model.showAutoSync && 'active')}
        title={getText('workState.addTip', '添加自定义工作状态')}
        onClick={() => model.edit({})}
      >
        <SvgIcon type="plugin_create" />
        {getText('workState.add', '添加工作状态')}
      </button>
      {model.autoSyncSwitch && (
        <button
          type="button"
          className={classNames('panel-link-default', model.showAutoSync && 'active')}
          title={getText('workState.autoTip', '三方系统工作状态自动同步开关控制')}
          onClick={() => model.openAutoSync()}
        >
          <SvgIcon type="xitongshezhi" />
          {getText('workState.auto', '设置自动同步')}
        </button>
      )}
    </div>
  );
});
