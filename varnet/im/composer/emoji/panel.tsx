/*
 * Draws the panel with a tab for each emoji set and each sticker set. While it is shown, it loads
 * lists that are still empty and closes on a click outside; favourites from other devices are
 * followed as long as it is mounted, even hidden. Choosing an emoji hides the panel and then calls
 * back, while stickers are left to their own component. Lists come from the store, and the
 * observer redraws when they change.
 */
import './emoji.css';
import { Loading } from 'component-kit';
import { classNames } from 'component-kit/class-names';
import { keepTabInside, useFocusInside } from 'component-kit/focus';
import { useStable } from 'component-kit/use-stable';
import { observer } from 'mobx-react';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { record } from '../../../shared/values/read';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { Tabs } from '../../../shared/widgets/tabs';
import { store } from '../../store';
import type { Emoji } from '../../store/emo';
import { readSticker } from '../../store/emo/read';
import { io } from '../../store/io';
import { EmojiGrid } from './emoji-grid';
import { StickerImage } from './sticker-image';
import { CUSTOM, Stickers } from './stickers';

export interface EmoOptions {
  /** CSS lengths. */
  left?: string;
  top?: string;
  callback?(emoji: Emoji): void;
}

interface EmoBoxProps extends EmoOptions {
  /**
   * Hiding takes a class away but keeps the component mounted, so loaded emoji and the chosen tab
   * survive until the next opening.
   */
  isShown: boolean;
  takesKeys: boolean;
  hide(): void;
}

/** The kind of tab that holds emoji to write with. */
const EMOJI_TAB = 1;
/**
 * Compared as strings with ===: an event that came as a number would match neither.
 */
const ADDED = '110031';
const REMOVED = '110032';

/** What isn't there yet, or couldn't be had the last time. */
async function load(): Promise<void> {
  const { emoTabs, gifStickers } = store.state.emo;
  const { getEmoTabs, getStickerList } = store.action.emo;
  // A list that is already filled puts `false` here, which counts as done at once. The two
  // requests run side by side.
  await Promise.all([
    emoTabs.length === 0 && getEmoTabs(),
    gifStickers.length === 0 && getStickerList(),
  ]);
}

/** The user's other devices add and remove favourites too. */
function followFavourites(): () => void {
  const { addFavEmojiLocal, delFavEmojiLocal } = store.action.emo;
  const { ToStickerNotice } = io().user;
  const key = ToStickerNotice.on((push) => {
    // The push is unpacked level by level through record, and a notice without datas changes
    // nothing.
    const { event, datas } = record(record(record(push).push_msg).content);
    if (event === ADDED && datas) addFavEmojiLocal(readSticker(datas));
    if (event === REMOVED && datas) delFavEmojiLocal(readSticker(datas));
  });
  // Serves as the effect's cleanup, so the listener goes when the panel is unmounted.
  return () => ToStickerNotice.off(key);
}

/** Clicks beside the panel close it; those in the menu of a sticker don't. */
const isOutside = (box: Element | null, event: MouseEvent): boolean => {
  // The first entry of the path is the innermost element that was clicked, even inside an open
  // shadow root, where event.target would name the host.
  const [target] = event.composedPath();
  const isMenu = target instanceof Element && target.closest('[class^="right-menus"]') !== null;
  // The path is fixed when the click is dispatched, so an element inside the box counts as inside
  // even if it has since been taken out of the page.
  return !isMenu && box !== null && !event.composedPath().includes(box);
};

/** The down arrow leads from the tabs, or the panel itself, to the emoji. */
function enterByKey(event: KeyboardEvent<HTMLElement>): void {
  // The grid handles its own arrows first and prevents their default. Without this check, a down
  // arrow inside the grid would bubble up here and throw the focus back to the grid's Tab stop.
  if (event.key !== 'ArrowDown' || event.defaultPrevented) return;
  event.preventDefault();
  // In the active tab this finds the one button that useGridKeys gives tabIndex 0. With no emoji
  // there yet, nothing is focused.
  event.currentTarget.querySelector<HTMLElement>('.item-content.active [tabindex="0"]')?.focus();
}

export const EmoBox = observer(function EmoBox(props: EmoBoxProps) {
  const { left = '0px', top = '0px', callback, isShown, takesKeys, hide } = props;
  const [isLoading, setLoading] = useState(true);
  const box = useRef<HTMLDivElement>(null);
  const onClick = useStable((event: MouseEvent) => {
    if (isOutside(box.current, event)) hide();
  });

  useEffect(() => {
    void store.action.emo.localFavEmo2Srv();
    return followFavourites();
  }, []);
  useEffect(() => {
    if (!isShown) return;
    // Loading ends after a failure too, and the tabs then show what there is. It never becomes
    // true again, so later openings fetch missing lists without the spinner.
    void load().finally(() => setLoading(false));
    // Listens in the capture phase, so a click is noticed even if a handler further down stops it.
    // The cleanup must pass the same `true`, or the listener would stay.
    document.addEventListener('click', onClick, true);
    return () => document.removeEventListener('click', onClick, true);
  }, [isShown, onClick]);

  // The focus moves to the selected tab only when the panel was opened by key; otherwise it stays
  // in the text.
  useFocusInside(box, isShown && takesKeys, '[aria-selected=true]');

  const { emoTabs, gifStickers } = store.state.emo;
  const choose = (emoji: Emoji): void => {
    // Must come before the callback: hiding draws at once, so the focus is back in the editor when
    // the emoji is inserted.
    hide();
    callback?.(emoji);
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: leaves the caret in the text
    <div
      ref={box}
      className={classNames('panel-emo-box', isShown && 'panel-emo-box-show')}
      style={{ left, top }}
      tabIndex={-1}
      onMouseDown={(event) => event.preventDefault()}
      onKeyDown={(event) => {
        enterByKey(event);
        keepTabInside(event);
      }}
    >
      {isLoading ? (
        <Loading />
      ) : (
        <Tabs>
          {emoTabs.map(
            ({ _id, tab_type, tab_icon, tab_name }) =>
              tab_type === EMOJI_TAB && (
                <Tabs.TabPane
                  key={`emoji ${_id}`}
                  title={<img src={tab_icon} alt={tab_name} title={tab_name} />}
                >
                  <EmojiGrid tabId={_id} isShown={isShown} onChoose={choose} />
                </Tabs.TabPane>
              ),
          )}
          {gifStickers.map((set) => (
            <Tabs.TabPane
              key={`stickers ${set.type} ${set.iconFid}`}
              title={
                set.type === CUSTOM ? (
                  <span title={set.tabName}>
                    <SvgIcon type="iconshoucang1" title={set.tabName} />
                  </span>
                ) : (
                  <StickerImage mid={set.iconFid} name={set.tabName} isShown={isShown} />
                )
              }
            >
              <Stickers set={set} isShown={isShown} hide={hide} />
            </Tabs.TabPane>
          ))}
        </Tabs>
      )}
    </div>
  );
});
