/*
 * Draws the bar shown while messages are being ticked: their count, a button for each action and a
 * menu with further ones. As an observer it is drawn again when the ticks or the messages in the
 * store change, and builds a new `Selection` each time. A button gets that selection narrowed to
 * the messages its action is for, while the menu gets it whole.
 */
import './multi-select.css';
import { Button, Dropdown, Menu } from 'component-kit';
import { observer } from 'mobx-react';
import { getText } from '../../../shared/lang';
import type { SessionRecord } from '../../../shared/types';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { ToolButton } from '../../../shared/widgets/tool-button';
import { useEscHere } from '../../esc-here';
import { store } from '../../store';
import { footerHeight } from '../footer/height';
import { type BarAction, barActions, moreActions, type Selection } from './actions';
import { chosenIn } from './chosen';

const isShown = (action: BarAction): boolean => action.isShown?.() ?? true;

/** The messages that the action is for; without one it has nothing to do. */
const meantBy = ({ isMeant = () => true }: BarAction, { messages }: Selection) =>
  messages.filter(isMeant);

/**
 * With nothing chosen the disabled button is returned without the dropdown around it, so there is
 * no menu to open.
 */
function More({ selection }: { selection: Selection }) {
  const title = getText('multiSelect.more', '更多');
  const button = (
    <Button disabled={selection.messages.length === 0}>
      {title}
      <SvgIcon type="xiala" />
    </Button>
  );
  if (selection.messages.length === 0) return button;
  return (
    <Dropdown
      trigger="click"
      placement="topLeft"
      overlay={
        <Menu>
          {moreActions()
            .filter(isShown)
            .map((action) => (
              <Menu.Item key={action.key} onClick={() => void action.run(selection)}>
                <span title={action.hint}>{action.title}</span>
              </Menu.Item>
            ))}
        </Menu>
      }
    >
      {button}
    </Dropdown>
  );
}

/** Stands in place of the editor while the user ticks messages, and does something with all of them. */
export const MultiSelectBar = observer(function MultiSelectBar({
  session,
}: {
  session: Readonly<SessionRecord>;
}) {
  const end = () => store.action.message.closeMultiSelect(session.id);
  useEscHere(end, 'MultiSelect');
  // Taken anew at each drawing, so an action works on the messages as they were when its button
  // was last drawn.
  const selection = { session, messages: chosenIn(session.id), end };
  // Recalled messages are already left out here, so the number can be lower than that of the
  // ticks: three ticked, one of them recalled, gives 2.
  const told = getText('multiSelect.chosen', '已选中 $0 条消息', [selection.messages.length]);
  return (
    <footer className="im-footer multi-select" style={{ height: footerHeight() }}>
      <div className="multi-head">
        <span role="status">{told}</span>
        <ToolButton icon="close" title={getText('multiSelect.close', '退出多选')} onClick={end} />
      </div>
      <div className="multi-buttons">
        {barActions()
          .filter(isShown)
          .map((action) => {
            // Judged for each action by itself: with only a card ticked, collecting is disabled
            // while forwarding is not. An action that is meant for some of the messages stays
            // enabled and runs with just those.
            const messages = meantBy(action, selection);
            return (
              <span key={action.key} title={action.hint}>
                <Button
                  disabled={messages.length === 0}
                  onClick={() => void action.run({ ...selection, messages })}
                >
                  {action.title}
                </Button>
              </span>
            );
          })}
        <More selection={selection} />
      </div>
    </footer>
  );
});
