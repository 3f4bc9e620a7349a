/*
 * Shows a dialog with two fields for a sticker's width and height, and hands the changed sticker
 * to the store when its confirming key is clicked. Typing writes to a plain object that both
 * fields and the key handler share, so nothing is rendered again and nothing is stored before
 * that.
 */
import { Input } from 'component-kit';
import { getText } from '../../../shared/lang';
import { number } from '../../../shared/values/read';
import { ofLogin } from '../../../shared/widgets/dialogs/own-layer';
import { saveByEnter } from '../../../shared/widgets/dialogs/save-by-enter';
import { store } from '../../store';
import type { Sticker } from '../../store/emo';

/** Pixels, for a field without a number. */
const USUAL = 120;
const ENTER = '1';

/** Lets the user say how large one of his stickers is shown. */
export function settingFavEmoji(sticker: Sticker): void {
  // A copy, so typing leaves the sticker alone; an untouched field keeps its old value.
  const size = { width: sticker.width, height: sticker.height };
  const field = (name: keyof typeof size, title: string) => (
    <label title={title}>
      {title}
      <Input
        defaultValue={size[name]}
        inputMode="numeric"
        onKeyDown={saveByEnter}
        onChange={({ target }) => {
          size[name] = String(number(target.value) || USUAL);
        }}
      />
    </label>
  );
  ofLogin.show({
    className: 'fav-size-setting',
    title: getText('sticker.size', '设置表情尺寸'),
    content: (
      <>
        {field('width', getText('sticker.width', '宽度'))}
        {field('height', getText('sticker.height', '高度'))}
      </>
    ),
    onClickKey: (key) => {
      // `size` comes last, so its values win over the sticker's own.
      if (key === ENTER) void store.action.emo.updateFavEmoji({ ...sticker, ...size });
    },
  });
}
