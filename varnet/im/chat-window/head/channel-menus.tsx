/*
 * Draws up to two dropdowns in the head of an app channel, one for the app and one for the filter
 * on its messages. What is chosen is held in the message store as two places, appIndex in the
 * channel's tree and configIndex in that app's filters. Either menu ends in choose, which stores
 * both places, empties the messages on show and then loads the first page again.
 */
import { Dropdown, Menu } from 'component-kit';
import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import { bus } from '../../../shared/page';
import type { SessionRecord } from '../../../shared/types';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { store } from '../../store';
import type { ChannelEntry, ChannelFilter } from '../../store/messages/state';

const PENDING = '1';
const MOST = 99;

interface Choice {
  label: string;
  hasNew: boolean;
}

const choiceOfApp = ({ val, show_undo }: ChannelEntry): Choice => ({
  label: val,
  hasNew: show_undo,
});

function choiceOfFilter({ val, type, count }: ChannelFilter): Choice {
  // A count is shown for this one type of filter, and only above zero: 5 gives "(5)" after the
  // name, 99 gives "(99)", 100 gives "(99+)".
  const isCounted = type === PENDING && count > 0;
  return { label: isCounted ? `${val}(${count > MOST ? '99+' : count})` : val, hasNew: false };
}

interface ChoicesProps extends Choice {
  choices: readonly Choice[];
  chosen: number;
  onChoose(index: number): void;
}

/**
 * Knows nothing of apps or filters: it marks the entry at the place chosen and reports the place
 * that was pressed. The label is passed separately, as the button may differ from its entry in the
 * menu.
 */
const Choices = ({ label, hasNew, choices, chosen, onChoose }: ChoicesProps) => (
  <Dropdown
    trigger="click"
    overlay={
      <Menu>
        {choices.map((choice, index) => (
          <Menu.Item
            // biome-ignore lint/suspicious/noArrayIndexKey: what is chosen is a place
            key={index}
            activ={index === chosen}
            className={classNames(choice.hasNew && 'new-mark')}
            onClick={() => onChoose(index)}
          >
            {choice.label}
          </Menu.Item>
        ))}
      </Menu>
    }
  >
    <button type="button" className={classNames('channel-menu', hasNew && 'new-mark')}>
      {label}
      <SvgIcon type="xiala" />
    </button>
  </Dropdown>
);

/** Which apps of a channel speak here, and what of them is shown. */
export const AppChannelMenus = observer(function AppChannelMenus({
  session: { id, type },
}: {
  session: SessionRecord;
}) {
  const { appSortAppTree, appIndex, configIndex } = store.state.message;
  const tree = appSortAppTree.get(id) ?? [];
  const app = tree[appIndex];
  const filter = app?.app_config[configIndex];
  // A channel without a tree, or a stored place that lies beyond its apps or filters, shows no
  // menus.
  if (!app || !filter) return null;

  // The places are stored first, because the request below is given no filter of its own.
  function choose(nextApp: number, nextFilter: number): void {
    const { message } = store.action;
    message.switchAppIndex(nextApp, nextFilter);
    message.clearMessageList(id);
    // The timer lets the click finish, and the emptied list be drawn, before the history is
    // cleared and the new page is asked for.
    setTimeout(() => {
      message.clearHistoryMsgsList();
      bus()?.emit('msgListGoBottom');
      // Asks anew, even if a page is on its way: that has the old filter.
      void message.getFirstPageMsgs({ id, type, byReconnect: true });
    });
  }
  // The app menu needs at least three entries, the filter menu two. Another app starts at filter
  // 0, since a place among one app's filters may not exist in the next. Without show_undo the
  // count is set to 0 for the button's label only; the entries in the menu keep theirs.
  return (
    <>
      {tree.length > 2 && (
        <Choices
          label={app.val}
          hasNew={tree.some(({ show_undo }) => show_undo)}
          choices={tree.map(choiceOfApp)}
          chosen={appIndex}
          onChoose={(index) => choose(index, 0)}
        />
      )}
      {app.app_config.length > 1 && (
        <Choices
          {...choiceOfFilter(app.show_undo ? filter : { ...filter, count: 0 })}
          hasNew={app.show_undo}
          choices={app.app_config.map(choiceOfFilter)}
          chosen={configIndex}
          onChoose={(index) => choose(appIndex, index)}
        />
      )}
    </>
  );
});
