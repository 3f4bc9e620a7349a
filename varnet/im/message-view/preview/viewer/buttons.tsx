/*
 * Draws the controls that lie over an enlarged picture: the buttons that turn to another one, a
 * link that saves it and a button that rotates it. Nothing here holds state: the parent tells
 * whether an end is reached and hears of clicks through callbacks.
 */
import { getText } from '../../../../shared/lang';
import { preventRepeatClick } from '../../../../shared/shared-utils';
import { SvgIcon } from '../../../../shared/widgets/svg-icon';
import { ToolButton } from '../../../../shared/widgets/tool-button';
import type { Direction } from '../older-pictures';

interface TurnButtonProps {
  direction: Direction;
  isAtEnd: boolean;
  onTurn(direction: Direction): void;
}

const TITLES = {
  up: (isAtEnd: boolean) =>
    isAtEnd
      ? getText('picPreview.first', '已经是第一张了')
      : getText('picPreview.previous', '上一张'),
  down: (isAtEnd: boolean) =>
    isAtEnd ? getText('picPreview.last', '已经是最后一张了') : getText('picPreview.next', '下一张'),
};

/**
 * At an end the button is only marked as disabled and still calls onTurn, so its title can go on
 * telling that no more pictures come. The callback therefore has to refuse the turn itself.
 */
export const TurnButton = ({ direction, isAtEnd, onTurn }: TurnButtonProps) => (
  <button
    type="button"
    className={`pic-turn ${direction}`}
    title={TITLES[direction](isAtEnd)}
    aria-disabled={isAtEnd}
    onClick={() => onTurn(direction)}
  >
    <SvgIcon type="iconfanye" />
  </button>
);

/** What can be done with a picture. */
export const PictureTools = ({ url, rotate }: { url: string; rotate(): void }) => (
  <div className="pic-tools">
    <a
      className="tool"
      href={url}
      download=""
      target="_blank"
      rel="noreferrer"
      title={getText('picPreview.save', '保存')}
      onClick={preventRepeatClick}
    >
      <SvgIcon type="download" />
    </a>
    <ToolButton icon="rotate" title={getText('picPreview.rotate', '旋转')} onClick={rotate} />
  </div>
);
