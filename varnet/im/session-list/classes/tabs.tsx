/*
 * Shows the classes as tabs above the session list, with unread counts, and the same tabs again in
 * a dropdown that also leads to managing and adding classes. `ConvClassTabs` decides whether there
 * is anything to show and listens for the event that opens the manager; `Strip` then counts the
 * unread messages once and draws both sets of tabs from that count. A click on a tab goes to the
 * class actions, and the highlight comes back through `currClsId` in the main state. A right click
 * offers changes for classes that aren't built in.
 */
import { Dropdown } from 'component-kit';
import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import { type MouseEvent, useEffect } from 'react';
import { getText } from '../../../shared/lang';
import { bus, mainState } from '../../../shared/page';
import { RightMenus } from '../../../shared/widgets/right-menus';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { ToolButton } from '../../../shared/widgets/tool-button';
import { useWheel } from '../../../shared/widgets/use-wheel';
import { store } from '../../store';
import { useKeptPlace } from '../kept-place';
import { chooseConvClassSessions } from './choose-sessions';
import { ALL, type ClassDraft, classActions, convClasses, isShown, nameOf } from './classes';
import { showManageConvClassModal } from './manager';
import { showConvClassNameModal } from './name-dialog';
import './classes.css';

/**
 * The highest count written out: 99 shows as 99, and 100 as 99+.
 */
const MOST = 99;
const MANAGE_EVENT = 'showClsManageModal';

type Counts = ReadonlyMap<string, number>;

/** Of each class; a conversation counts in all that it belongs to. */
function countUnread(classes: ReturnType<typeof convClasses>): Counts {
  const counts = new Map<string, number>();
  store.computed.session.forEachUnreadNum(({ num, ...session }) => {
    for (const { id, incSesId } of classes) {
      // With 3 unread in a conversation of A and B and 2 in one of A alone, A gets 5 and B gets 3.
      // The class of all conversations is left out, so its tab falls back to 0 and shows no
      // number. `incSesId` is called apart from its class here, so it has to work without `this`.
      if (id !== ALL && incSesId(session)) counts.set(id, (counts.get(id) ?? 0) + num);
    }
  });
  return counts;
}

/** Only what the user has made can be changed here. */
function showMenu(event: MouseEvent, one: ClassDraft): void {
  // Comes before the check for built-in classes, so that the browser's own menu stays away from
  // those as well.
  event.preventDefault();
  if (one.isBuiltin) return;
  const rename = () =>
    showConvClassNameModal({
      clsId: one.id,
      clsName: one.ui_name,
      // The dialog closes right after this call and doesn't wait for the update or learn how it
      // ended.
      renameCbk: ({ clsId, clsName }) =>
        void classActions()?.updateConvCls(clsId, { name: clsName }),
    });
  const entries = [
    { title: getText('convClass.renameEntry', '修改分组名称'), onClick: rename },
    {
      title: getText('convClass.addSessions', '添加会话'),
      onClick: () => void chooseConvClassSessions(one),
    },
  ];
  // `list` takes groups of entries; both entries form a single group here.
  RightMenus.show({ top: event.clientY, left: event.clientX, list: [entries] });
}

interface ClassTabProps {
  one: ClassDraft;
  count?: number;
  isActive: boolean;
  isInMenu?: boolean;
}

/**
 * Used in the strip and in the menu. Only in the menu does it take the role of a menu item and
 * mark the current class with an icon.
 */
const ClassTab = ({ one, count = 0, isActive, isInMenu }: ClassTabProps) => (
  <button
    type="button"
    className={classNames('cls-item', isActive && 'active')}
    data-id={one.id}
    title={nameOf(one)}
    aria-pressed={isActive}
    role={isInMenu ? 'menuitem' : undefined}
    onClick={() => classActions()?.setCurrConvClsId(one.id)}
    onContextMenu={(event) => showMenu(event, one)}
  >
    <span className="one-line">{nameOf(one)}</span>
    {count > 0 && <small>{count > MOST ? `${MOST}+` : count}</small>}
    {isInMenu && isActive && <SvgIcon type="edit_pressed" />}
  </button>
);

const Strip = observer(function Strip({ classes }: { classes: ReturnType<typeof convClasses> }) {
  const strip = useWheel();
  const counts = countUnread(classes);
  // Until a class has been chosen, or while there is no main state, the tab of all conversations
  // is the active one.
  const current = mainState()?.msgTrain.convGroup.currClsId ?? ALL;
  const tabs = (isInMenu: boolean) =>
    classes.map((one) => (
      <ClassTab
        key={one.id}
        one={one}
        count={counts.get(one.id)}
        isActive={one.id === current}
        isInMenu={isInMenu}
      />
    ));
  // The button for adding calls `showConvClassNameModal` through an arrow function: handed over
  // directly, it would take the click event for its request.
  const overlay = (
    <div className="cls-menu">
      <div className="cls-menu-head">
        {getText('convClass.switch', '切换分组')}
        <button type="button" className="panel-link-default" onClick={showManageConvClassModal}>
          {getText('convClass.manage', '管理分组')}
        </button>
        <button
          type="button"
          className="panel-link-default"
          onClick={() => showConvClassNameModal()}
        >
          {getText('convClass.add', '添加分组')}
        </button>
      </div>
      {tabs(true)}
    </div>
  );
  return (
    <div className="cls-list-wrap">
      <div ref={strip} className="cls-items">
        {tabs(false)}
      </div>
      <Dropdown trigger="click" placement="bottomLeft" overlay={overlay}>
        <ToolButton icon="xiala" title={getText('convClass.switch', '切换分组')} />
      </Dropdown>
    </div>
  );
});

/** The classes above the list, as soon as there is another one than that of all conversations. */
export const ConvClassTabs = observer(function ConvClassTabs() {
  // Stands before the early return, as hooks must, so the event opens the manager even while no
  // tabs are shown. `off` needs the same `open` that `on` was given.
  useEffect(() => {
    const open = () => showManageConvClassModal();
    bus()?.on(MANAGE_EVENT, open);
    return () => bus()?.off(MANAGE_EVENT, open);
  }, []);
  const classes = convClasses();
  const shown = classes.filter(isShown);
  const isKnown = classes.length > 0;
  // Has three values: undefined while no classes are known, false if only that of all
  // conversations is shown, and true with any other.
  const isThere = isKnown ? shown.some(({ id }) => id !== ALL) : undefined;
  if (!useKeptPlace('hasClassTabs', isThere)) return null;
  // If a place is kept before the classes are known, an empty box with the strip's outer class
  // fills it.
  return isKnown ? <Strip classes={shown} /> : <div className="cls-list-wrap" />;
});
