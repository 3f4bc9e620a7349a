/*
 * Holds the settings sections that concern conversations: how many are shown, whether they are
 * stored offline, which shortcuts stand above them and how they are grouped. The current values
 * are read from the store, and the choices go back through its actions, so the sections keep no
 * state of their own. Only switching off the offline data asks first, since that deletes what is
 * stored.
 */
import { observer } from 'mobx-react';
import { useRenewed } from '../../shared/answers/renewal';
import { getText } from '../../shared/lang';
import { confirmDialog } from '../../shared/widgets/dialogs';
import { Radio } from '../../shared/widgets/radio';
import { SvgIcon } from '../../shared/widgets/svg-icon';
import { event } from '../event/bus';
import { store } from '../store';
import { OldSessions } from './old-sessions';
import { CheckLine, Section } from './section';

/**
 * 0 stands for no limit. It is falsy, so the label below falls back to the text for "none" instead
 * of showing a number.
 */
const LIMITS = [60, 100, 300, 500, 800, 0];
/**
 * The answer of `confirmDialog` that counts as a yes.
 */
const ENTER = 'enter';

export const SessionLimit = observer(function SessionLimit() {
  const tip =
    '会话量较大时，适当限制会话数上限（仅展示最近有交互的目标数量的会话），可以有效提升交互流畅度；未展示的旧有会话，可以通过全局搜索查找打开';
  return (
    <Section
      title={getText('settings.sesLimit.title', '控制会话量')}
      tip={getText('settings.sesLimit.tip', tip)}
      note={getText(
        'settings.sesLimit.note',
        '(只展示最近交互的N个会话，未展示会话可通过搜索打开)',
      )}
    >
      <div className="settings-choices">
        {LIMITS.map((limit) => (
          <Radio
            key={limit}
            name="sesLimit"
            checked={limit === store.state.mainInfo.sesLimit}
            onChange={() => store.action.mainInfo.setSesLimit(limit)}
          >
            {limit || getText('settings.sesLimit.none', '不限')}
          </Radio>
        ))}
      </div>
      <OldSessions />
    </Section>
  );
});

/**
 * Switching on takes effect at once. Switching off waits for the dialog, and the box stays checked
 * meanwhile, since it shows the value in the store.
 */
async function switchOfflineData(): Promise<void> {
  const { mainInfo, loginInfo } = store.action;
  if (!store.state.mainInfo.locaIdxDb) return mainInfo.setLocaIdxDb(true);
  const content = (
    <>
      {getText('settings.offlineData.ask', '确定要关闭“离线数据缓存”吗？')}
      <br />
      {getText('settings.offlineData.clears', '该操作将清理掉已存储到本地的缓存数据内容。')}
    </>
  );
  // Each answer other than a yes ends here, with the setting and the stored data untouched.
  if ((await confirmDialog({ content, btnType: 'danger' })) !== ENTER) return;
  // Switched off first, so that nothing is stored again after the deletion.
  mainInfo.setLocaIdxDb(false);
  loginInfo.delIdxDbSesStore();
}

export const OfflineData = observer(function OfflineData() {
  return (
    <Section title={getText('settings.offlineData.title', '离线数据存储')}>
      <CheckLine checked={store.state.mainInfo.locaIdxDb} onClick={switchOfflineData}>
        {getText(
          'settings.offlineData.label',
          '启用离线数据存储，改善载入速度、缓解“会话信息加载失败”等',
        )}
      </CheckLine>
    </Section>
  );
});

/** The bar of shortcuts above the conversations. */
export const Shortcuts = observer(function Shortcuts() {
  useRenewed('confs');
  // Items without a `field` have no setting to write and are left out. Building the object anew
  // also tells the type checker that `field` is set from here on.
  const items = store.state.msgTrain.items.flatMap(({ key, field, ...item }) =>
    field ? [{ key, field, ...item }] : [],
  );
  // The settings are stored as the strings "1" and "0". All fields go out in one call, for a
  // single shortcut as for the whole bar.
  const show = (fields: readonly string[], isShown: boolean) =>
    store.action.msgTrain.setConfByKeys(fields.map((key) => ({ key, value: isShown ? '1' : '0' })));
  // One hidden shortcut is enough to show all: with four of five visible, the first click shows
  // the fifth, and the next one hides all five.
  const switchAll = () =>
    show(
      items.map(({ field }) => field),
      items.some(({ visible }) => !visible),
    );
  return (
    <Section
      title={getText('settings.shortcuts.title', '消息直达快捷入口设置')}
      link={{ text: getText('settings.shortcuts.all', '批量开关'), onClick: switchAll }}
    >
      <div className="settings-choices">
        {items.map(({ key, field, icon, text, visible }) => (
          <CheckLine key={key} checked={visible} onClick={() => show([field], !visible)}>
            {getText(`msgTrain.items.${key}`, text)}
            <SvgIcon type={icon} />
          </CheckLine>
        ))}
      </div>
    </Section>
  );
});

/**
 * Only announces the wish on the event bus; the dialog itself is opened by whoever listens there.
 */
export const Classes = () => (
  <Section title={getText('settings.classes.title', '会话分组管理')}>
    <button
      type="button"
      className="panel-link-default"
      onClick={() => event.emit('showClsManageModal')}
    >
      {getText('settings.classes.open', '打开会话分组管理界面，进行分组设置')}
    </button>
  </Section>
);
