/*
 * Builds the "more" button of a person's card and the menu behind it. On each render `entriesOf`
 * picks the actions that fit the person; a click hands that list to `dropdown`, and the chosen
 * entry's `run` gets the button's props. Following goes through the store, while sending a name
 * card and deleting a contact are emitted on the page's bus. Those two then call `onClose`,
 * whereas following leaves the card open.
 */
import { observer } from 'mobx-react';
import { type CSSProperties, type MouseEvent, useEffect, useRef } from 'react';
import { getText } from '../../shared/lang';
import { bus } from '../../shared/page';
import { im, main } from '../../shared/page/event-names';
import { record, text } from '../../shared/values/read';
import { confirmDialog } from '../../shared/widgets/dialogs';
import type { PanelMenuHandle, PanelMenuItem } from '../../shared/widgets/panel-menu';
import { SvgIcon } from '../../shared/widgets/svg-icon';
import { ToolButton } from '../../shared/widgets/tool-button';
import { dropdown } from '../mount';
import { store } from '../store';
import { MENU_LAYER, QUESTION_LAYER } from './layers';
import type { Person } from './person';

const MENU_WIDTH = 160;
/** Pixels that stay free beside the window's edge. */
const EDGE = 8;

/** Below the button and inside the window, with the arrow at the button's middle. */
function placeBelow(button: Element): CSSProperties {
  const { left, width, bottom: top } = button.getBoundingClientRect();
  // The menu starts 56 pixels left of the button unless it would then cross the right edge. In a
  // window 1000 wide, a button at 900 with width 24 gets min(844, 832) = 832, and the arrow stands
  // at 900 + 12 - 832 = 80px.
  const start = Math.min(left - 56, innerWidth - MENU_WIDTH - EDGE);
  const arrow = `${left + width / 2 - start}px`;
  const place = { left: start, top, width: MENU_WIDTH, zIndex: MENU_LAYER, '--arrow': arrow };
  return place as CSSProperties; // its type knows no variables
}

interface PersonalMenuProps {
  person: Person;
  onClose(): void;
}

function shareNameCard({ person, onClose }: PersonalMenuProps): void {
  const { userInfo, customInfo } = person;
  const { uid, name, avatar: mid, department } = userInfo;
  const companyName =
    department?.[0]?.companyName || text(record(customInfo.corp_info).cn_name) || '';
  bus()?.emit(im.sendCardMessage, { uid, mid, sessionId: '', companyName, name });
  onClose();
}

/**
 * Takes the operation first, so that both entries share the code and each still has a `run` that
 * needs nothing but the props.
 */
const follow =
  (operation: 'add' | 'del') =>
  ({ person: { uid, userInfo } }: PersonalMenuProps): void => {
    const { followUsers } = store.state.msgTrain;
    // Somebody who has left the organisation has no record, but the user can still stop following
    // him.
    const cid = userInfo.cid || followUsers.get(uid)?.cid;
    void store.action.msgTrain.setFollow(operation, uid, cid);
  };

async function deleteFriend({ person: { uid }, onClose }: PersonalMenuProps): Promise<void> {
  const answer = await confirmDialog({
    title: null,
    content: getText('deleteFriends.content', '确定要删除该联系人吗？'),
    btnType: 'danger',
    zIndex: QUESTION_LAYER,
  });
  // Any answer but 'enter' keeps the contact and leaves the card open.
  if (answer !== 'enter') return;
  bus()?.emit(main.deleteExternalUser, { uid });
  onClose();
}

type Entry = PanelMenuItem & { run(props: PersonalMenuProps): unknown };

function entriesOf({ uid, userInfo, isSelf, isExternalUser, isDel }: Person): Entry[] {
  // The user himself never counts as followed, and `addFollow` below excludes him too, so he gets
  // neither entry.
  const isFollowed = !isSelf && store.state.msgTrain.followUsers.has(uid);
  const remove = getText('infoCard.subNav.delete', '删除');
  // An entry whose condition fails leaves `false` in its place. Following and unfollowing exclude
  // each other, and a deleted account can still be unfollowed but not followed.
  const entries: (Entry | false)[] = [
    Boolean(userInfo.uid && userInfo.name) && {
      id: 'shareNameCard',
      text: getText('infoCard.subNav.sendCard', '转发名片'),
      run: shareNameCard,
    },
    isFollowed && {
      id: 'delFollow',
      text: getText('infoCard.subNav.unfollow', '取消关注'),
      run: follow('del'),
    },
    !(isSelf || isFollowed || isDel) && {
      id: 'addFollow',
      text: getText('infoCard.subNav.follow', '添加关注'),
      run: follow('add'),
    },
    !isSelf &&
      isExternalUser && {
        id: 'deleteFriend',
        className: 'danger',
        text: (
          <>
            {remove}
            <SvgIcon type="delete" />
          </>
        ),
        run: deleteFriend,
      },
  ];
  return entries.filter((entry) => entry !== false);
}

/** What can be done with a person besides talking. Strangers have to be added first. */
export const MoreButton = observer(function MoreButton(props: PersonalMenuProps) {
  const menu = useRef<PanelMenuHandle>(null);
  // The menu is opened by a call and isn't part of what is rendered here, so it has to be closed
  // by hand when the button goes. The hooks stand above the early return because React needs them
  // in every render.
  useEffect(() => () => menu.current?.close(), []);
  const entries = entriesOf(props.person);
  if (props.person.isAddFriends || entries.length === 0) return null;

  const onClickMore = ({ currentTarget }: MouseEvent<Element>): void => {
    menu.current = dropdown({
      list: entries,
      arrow: true,
      className: 'panel-personal-menus',
      style: placeBelow(currentTarget),
      // The menu knows only its items. Looking the chosen one up by identity gives back the entry
      // with its `run`, so the list must hold the very objects that are searched here.
      callback: (chosen) => entries.find((entry) => entry === chosen)?.run(props),
    });
  };
  const more = getText('infoCard.more', '更多');
  return <ToolButton icon="icongengduo" title={more} aria-haspopup="menu" onClick={onClickMore} />;
});
