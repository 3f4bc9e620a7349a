/*
 * Shows the settings of the open conversation in a drawer, with a panel chosen by the
 * conversation's type. `Setting` looks the type up in `PANELS` and hands the panel the session
 * record. Once the drawer has closed, it turns the setting switch in the session store off.
 */
import './settings.css';
import ondrel from 'ondrel';
import type { ComponentType } from 'react';
import { getText } from '../../../shared/lang';
import type { SessionRecord } from '../../../shared/types';
import { store } from '../../store';
import { Drawer } from '../drawer';
import { GroupSettingPanel } from './group';
import { OwnSettings } from './own-settings';

interface SettingPanelProps {
  id: string;
  sessionData: SessionRecord;
}

const SingleSettingPanel = ({ sessionData }: SettingPanelProps) => (
  <>
    <header className="setting-head">
      <h3>{getText('groupSetting.title', '设置')}</h3>
    </header>
    <div className="setting-scroll">
      <OwnSettings session={sessionData} pinTitle={getText('singleSetting.setTop', '聊天置顶')} />
    </div>
  </>
);

/**
 * Apps share the panel of single chats. A type that isn't listed here gets a drawer with its title
 * and no content.
 */
const PANELS: Readonly<Record<string, ComponentType<SettingPanelProps>>> = {
  [ondrel.CONVERSATION_TYPE_SINGLE]: SingleSettingPanel,
  [ondrel.CONVERSATION_TYPE_GROUP]: GroupSettingPanel,
  [ondrel.CONVERSATION_TYPE_APP]: SingleSettingPanel,
};

/** What can be set for the open conversation. */
export function Setting({ sessionData }: { sessionData: SessionRecord }) {
  const { id, type } = sessionData;
  // The panel is keyed by the conversation's id, so changing to another one mounts a new panel and
  // no local state is carried over.
  const Panel = PANELS[type];
  return (
    <Drawer
      name="Setting"
      className="panel-im-body-setting"
      title={getText('groupSetting.title', '设置')}
      onClosed={() => store.action.session.setSettingSwitch(false)}
    >
      {Panel && <Panel key={id} id={id} sessionData={sessionData} />}
    </Drawer>
  );
}
