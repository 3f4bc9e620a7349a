import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import { ToolButton } from '../../../shared/widgets/tool-button';
import { useKeptPlace } from '../kept-place';
import { hasBar, nameOf, shownItems, train, trainActions } from './items';
import './train.css';

/** Ways to the messages that ask for attention. Whatever has something new is filled and coloured. */
export const MsgTrainBar = observer(function MsgTrainBar() {
  // Which of them the user wants is known a moment after the login.
  const isKnown = Boolean(train()?.convGroup.list.length);
  if (!useKeptPlace('hasMsgTrain', isKnown ? hasBar() : undefined)) return null;
  return (
    <div className="msg-train">
      {isKnown &&
        shownItems().map((item) => (
          <ToolButton
            icon={item.icon}
            key={item.key}
            className={classNames(
              item.key,
              item.active && 'active',
              item.key === train()?.currItemKey && 'is-open',
            )}
            title={nameOf(item)}
            aria-pressed={item.key === train()?.currItemKey}
            onClick={() => trainActions()?.setCurrItemKey(item.key)}
          />
        ))}
    </div>
  );
});
