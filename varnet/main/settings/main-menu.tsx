/*
 * Puts the client's menu into the navigation column and owns the preferences window that it opens.
 * MainMenu creates the HostSettings and the HotkeyEditor once and hands them to Preferences, so
 * their state outlasts the window's opening and closing. The window opens from the menu, or is
 * toggled by the "setting" event on the bus.
 */
import { Menu, Modal } from 'component-kit';
import { observer } from 'mobx-react';
import { useEffect, useState } from 'react';
import settings from '../../../settings.json';
import { packConfig } from '../../shared/app-config';
import { getText } from '../../shared/lang';
import { AppIcon } from '../../shared/widgets/app-icon';
import { event } from '../event/bus';
import { ColumnMenu } from '../frame/column-menu';
import { Mark } from '../frame/mark';
import { store } from '../store';
import { askToLogOut, showPasswordForm, showVersionLog } from './dialogs';
import { HostSettings } from './host-settings';
import { HotkeyEditor } from './hotkey-editor';
import { Preferences } from './preferences';
import { updateEntry } from './update-entry';
import './settings.css';

/**
 * A click that the window reports with this key leaves the preferences open; any other key closes
 * them.
 */
const MASK = '-2';
const HIDDEN = '1';

/**
 * Compared strictly with the string, so a number 1 or true hides nothing. Without a config, or
 * without the entry, the item is shown.
 */
const isHidden = (item: string): boolean => window.projectOtherConfig?.[item] === HIDDEN;

/**
 * An observer of its own, so that progress of a download redraws this item and not the whole menu.
 */
const UpdateItem = observer(function UpdateItem() {
  // There may be no step: while a new version is downloading, the item shows the progress and a
  // click emits nothing.
  const { text, title, event: step } = updateEntry();
  return (
    <Menu.Item onClick={() => step && event.emit(step)}>
      <span title={title}>{text}</span>
    </Menu.Item>
  );
});

function MenuItems({ openPreferences }: { openPreferences: () => void }) {
  return (
    <Menu>
      <Menu.Item onClick={openPreferences}>{getText('settings.title', '偏好设置')}</Menu.Item>
      {packConfig.isDesktop && <UpdateItem />}
      {!isHidden('hide_ver_log_item') && (
        <Menu.Item onClick={showVersionLog}>{getText('mainMenu.versionLog', '升级日志')}</Menu.Item>
      )}
      {!isHidden('hide_website_item') && (
        <Menu.Item onClick={() => window.open(settings.productSite)}>
          {getText('mainMenu.website', 'Pellin官网')}
        </Menu.Item>
      )}
      <Menu.Item onClick={showPasswordForm}>{getText('mainMenu.password', '修改密码')}</Menu.Item>
      <Menu.Item onClick={() => void askToLogOut()}>
        {getText('outLogin.title', '退出登录')}
      </Menu.Item>
    </Menu>
  );
}

/** The client's own menu, at the foot of the navigation column, and the preferences. */
export const MainMenu = observer(function MainMenu() {
  // The function form creates the object at the first render only; a bare new HostSettings() would
  // make one at each render.
  const [host] = useState(() => new HostSettings());
  const [editor] = useState(() => new HotkeyEditor());
  const [showSettingsModal, setShowSettingsModal] = useState(false);

  useEffect(() => {
    // The effect keeps this function from its first run, so it works from the previous value and
    // not from showSettingsModal, which would be out of date. on and off need the same function,
    // too.
    const toggle = () => setShowSettingsModal((wasOpen) => !wasOpen);
    event.on('setting', toggle);
    host.start();
    return () => {
      event.off('setting', toggle);
      host.stop();
    };
  }, [host]);

  const openPreferences = () => {
    // The host's cache may have grown since start() read it. The window doesn't wait: the new size
    // appears when the answer comes.
    void host.readCacheSize();
    setShowSettingsModal(true);
  };
  const title = getText('settings.title', '偏好设置');
  return (
    <>
      <ColumnMenu menu={<MenuItems openPreferences={openPreferences} />}>
        <button type="button" className="nav-item" title={title} aria-haspopup="menu">
          <AppIcon iconType="icon-set" />
          <span className="tit one-line">{getText('settings.entry', '设置')}</span>
          <Mark num={store.state.file.versionInfo.needUpdate ? 1 : 0} showNum={false} />
        </button>
      </ColumnMenu>
      <Modal
        visible={showSettingsModal}
        className="settings-modal"
        title={title}
        btn={null}
        onClickKey={(key) => {
          if (key !== MASK) setShowSettingsModal(false);
        }}
      >
        <Preferences host={host} editor={editor} />
      </Modal>
    </>
  );
});
