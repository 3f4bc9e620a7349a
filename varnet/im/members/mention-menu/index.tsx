/*
 * Draws the menu of candidates and ties it to the page, while a `MentionMenu` holds the state and
 * makes the choices. The owner gets that object through `ref`, so that it can filter and pass keys
 * on; the component observes the result and draws the rows. While the menu is visible, outside
 * clicks and Esc close it and the focused field points to the reached row, and all of this is
 * undone when it hides or unmounts.
 */
import './mention-menu.css';
import { classNames } from 'component-kit/class-names';
import { holdEsc } from 'component-kit/esc';
import { useStable } from 'component-kit/use-stable';
import { Windowed } from 'component-kit/windowed';
import { observer } from 'mobx-react';
import {
  type CSSProperties,
  type Ref,
  useEffect,
  useId,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { getText } from '../../../shared/lang';
import { Spinner } from '../../../shared/widgets/spinner';
import { MentionMenu, type MentionMenuOptions } from './menu';
import { MentionRow } from './row';

export type { MentionMenu } from './menu';

interface AtMenuProps extends MentionMenuOptions {
  /** The caret, above which the menu opens. */
  getRangePosition?(): { top: number; left: number } | null | undefined;
  ref?: Ref<MentionMenu>;
}

const WIDTH = 200;
/** Room that the menu leaves at the upper edge of the window, with its own head. */
const ABOVE = 48;
/**
 * Rows are laid out by this fixed height, so the style of a row has to agree with it.
 */
const ROW_PX = 52;
const heightOf = () => ROW_PX;

/** The send box's own free areas: a click there goes to the editor, not away from it. */
const FREE = ['send-btn-tips', 'im-send-box', 'button-box'];

/**
 * A missing box or a target that isn't an element counts as inside, so in doubt the menu stays
 * open. While several are chosen, clicks within `.msg-rich-text-inner` leave it open, too.
 */
function isOutside(box: HTMLElement | null, isMultiple: boolean, event: MouseEvent): boolean {
  const [target] = event.composedPath();
  if (!(target instanceof Element) || !box || event.composedPath().includes(box)) return false;
  if (isMultiple && target.closest('.msg-rich-text-inner')) return false;
  return !FREE.some((name) => target.classList.contains(name));
}

/** With its lower edge at the caret, and never past the right edge of the window. */
function placeOf({ top, left }: { top: number; left: number }): CSSProperties {
  // In a window 1000 wide, a caret at 850 would need 1050, so the menu moves to 650; at 700 it
  // stays. `--room` is the height left above the caret: a top of 300 gives 252px.
  return {
    bottom: innerHeight - top,
    left: left + WIDTH > innerWidth ? Math.max(0, left - WIDTH) : left,
    '--room': `${top - ABOVE}px`,
  } as CSSProperties;
}

/** Lists the members of a group while somebody is being mentioned. */
export const AtMenu = observer(function AtMenu(props: AtMenuProps) {
  const { isChoseMember = false, selectedUsers = [], getRangePosition, ref } = props;
  const newest = useRef(props);
  useLayoutEffect(() => {
    // The menu is created once and outlives many renders, but reads its options through this ref.
    // Without the assignment it would go on with the `sessionId` and the callbacks of the first
    // render.
    newest.current = props;
  });
  const [menu] = useState(() => new MentionMenu(() => newest.current));
  useImperativeHandle(ref, () => menu, [menu]);
  const { visible, isLoading, multiple, viewUsers, selectedIndex } = menu;

  const box = useRef<HTMLDivElement>(null);
  const id = useId();
  const idOf = (index: number) => `${id}${index}`;
  const onClick = useStable((event: MouseEvent) => {
    // To choose a sender, the user types in the field beside the menu.
    const area = isChoseMember ? box.current?.parentElement : box.current;
    if (isOutside(area ?? null, multiple, event)) menu.close();
  });
  useEffect(() => () => menu.leave(), [menu]);
  useEffect(() => {
    if (!visible) return;
    // Listens in the capture phase, so that a click counts even if a handler further down stops
    // it.
    document.addEventListener('click', onClick, true);
    const release = holdEsc(menu.close, 'AtMenu');
    return () => {
      document.removeEventListener('click', onClick, true);
      release();
    };
  }, [visible, onClick, menu]);
  const reachedId = visible && !isLoading ? idOf(selectedIndex) : undefined;
  useEffect(() => {
    // Tells screen readers which member Enter would choose.
    const field = document.activeElement;
    if (!reachedId || !field) return;
    field.setAttribute('aria-activedescendant', reachedId);
    // Clears the field that was marked, even if the focus has moved on since.
    return () => field.removeAttribute('aria-activedescendant');
  }, [reachedId]);

  if (!visible) return null;
  const place = isChoseMember ? undefined : placeOf(getRangePosition?.() ?? { top: 0, left: 60 });
  return (
    <div ref={box} className={classNames('at-menu', !isChoseMember && 'at-caret')} style={place}>
      {!isChoseMember && (
        <div className="at-menu-head">
          {getText('mentionMenu.title', '群成员')}
          <button
            type="button"
            className="panel-link-default"
            // The caret stays where it is.
            onMouseDown={(event) => event.preventDefault()}
            onClick={() => (multiple ? menu.close() : menu.setMultiple(true))}
          >
            {multiple
              ? getText('mentionMenu.done', '完成')
              : getText('mentionMenu.several', '多选')}
          </button>
        </div>
      )}
      {isLoading ? (
        <div className="at-menu-loading">
          <Spinner />
          loading...
        </div>
      ) : (
        <Windowed
          role="listbox"
          label={getText('mentionMenu.title', '群成员')}
          rows={viewUsers}
          heightOf={heightOf}
          reached={selectedIndex}
          draw={(entry, index) => (
            <MentionRow
              key={entry.uid}
              id={idOf(index)}
              place={index + 1}
              count={viewUsers.length}
              entry={entry}
              isActive={index === selectedIndex}
              isChosen={multiple ? selectedUsers.some(({ uid }) => uid === entry.uid) : undefined}
              onReach={() => menu.selectedIndexTo(index)}
              onChoose={() => {
                // `onEnter` takes the entry at `selectedIndex`, so the clicked row has to be
                // reached first: a click without a mouse move before it would otherwise choose
                // another member.
                menu.selectedIndexTo(index);
                menu.onEnter();
              }}
            />
          )}
        />
      )}
    </div>
  );
});
