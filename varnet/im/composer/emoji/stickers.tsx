/*
 * Lays out a set of stickers as a grid of buttons. A click sends the sticker and hides the panel;
 * in the user's own set a right click opens a menu that moves, deletes or resizes it. `isShown` is
 * passed down to each picture, which isn't looked up before it is true.
 */
import type { MouseEvent } from 'react';
import { getText } from '../../../shared/lang';
import { RightMenus } from '../../../shared/widgets/right-menus';
import { store } from '../../store';
import type { Sticker, StickerSet } from '../../store/emo';
import { useGridKeys } from './grid-keys';
import { sendPicEmoji } from './sending';
import { settingFavEmoji } from './size-dialog';
import { StickerImage } from './sticker-image';

/** The set that the user has collected. */
export const CUSTOM = 'custom';

interface StickersProps {
  set: StickerSet;
  isShown: boolean;
  hide(): void;
}

const Nothing = ({ isOwn }: { isOwn: boolean }) => (
  <p className="emo-empty">
    {isOwn
      ? getText('sticker.noneOwn', '暂无自定义表情；可在图片消息上右键“添加到表情”。')
      : getText('sticker.none', '暂无表情数据')}
  </p>
);

export function Stickers({ set, isShown, hide }: StickersProps) {
  const isOwn = set.type === CUSTOM;
  // Called before the return for an empty set, since hooks must run in the same order at each
  // rendering.
  const { grid, tabIndexOf } = useGridKeys(set.emojis.length);
  const openMenu = (event: MouseEvent, sticker: Sticker): void => {
    const { updateFavEmoji, delFavoriteEmoji } = store.action.emo;
    const word = (key: string, fallback: string) => getText(`sticker.menu.${key}`, fallback);
    // Hides the panel first, then opens the dialog for the sizes.
    const setSize = (): void => {
      hide();
      settingFavEmoji(sticker);
    };
    // Keeps the browser's own menu from opening over this one.
    event.preventDefault();
    // Moving to the front passes the sticker unchanged to the same action that the size dialog
    // calls with new sizes.
    RightMenus.show({
      left: event.clientX,
      top: event.clientY,
      list: [
        [{ title: word('first', '移到前面'), onClick: () => void updateFavEmoji(sticker) }],
        [{ title: word('delete', '删除'), onClick: () => void delFavoriteEmoji(sticker) }],
        [{ title: word('size', '设置'), onClick: setSize }],
      ],
    });
  };
  if (set.emojis.length === 0) return <Nothing isOwn={isOwn} />;
  return (
    <div className="sticker-grid" {...grid}>
      {set.emojis.map((sticker, index) => (
        <button
          key={sticker.mid}
          type="button"
          title={sticker.name}
          tabIndex={tabIndexOf(index)}
          onClick={() => {
            sendPicEmoji(sticker);
            hide();
          }}
          onContextMenu={isOwn ? (event) => openMenu(event, sticker) : undefined}
        >
          <StickerImage mid={sticker.mid} name={sticker.name} isShown={isShown} />
        </button>
      ))}
    </div>
  );
}
