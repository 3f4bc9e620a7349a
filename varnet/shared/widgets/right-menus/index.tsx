import './right-menus.css';
import { classNames } from 'component-kit/class-names';
import { holdEsc } from 'component-kit/esc';
import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { bus } from '../../page';
import { main } from '../../page/event-names';
import { Menu, type RightMenuOptions } from './menu';

export type { RightMenuItem, RightMenuOptions } from './menu';

/** The context menu. The page has one, which every module opens. */
class RightMenusStore {
  #root?: Root;
  #options?: RightMenuOptions;
  #shown = 0;
  #releaseEsc?: () => void;

  readonly show = (options: RightMenuOptions): void => {
    // The previous caller is only told if its menu is still open.
    if (this.#releaseEsc) {
      this.#releaseEsc();
      this.#options?.onHide?.();
    }
    this.#options = options;
    this.#shown += 1;
    this.#draw(true);
    this.#releaseEsc = holdEsc(this.hide, 'RightMenus');
  };

  readonly hide = (): void => {
    if (!this.#releaseEsc) return;
    this.#releaseEsc();
    this.#releaseEsc = undefined;
    this.#draw(false);
    this.#options?.onHide?.();
  };

  /** The first time that a menu is shown. By then the shell has its bus, whichever module came first. */
  #mount(): Root {
    bus()?.on('hideRightMenus', this.hide);
    bus()?.on(main.logout, this.hide);
    const block = document.createElement('div');
    block.dataset.desc = '会话及消息右键菜单容器';
    document.body.append(block);
    return createRoot(block);
  }

  #draw(visible: boolean): void {
    const options = this.#options;
    if (!options) return;
    this.#root ??= this.#mount();
    const { className, zIndex, content, onContainerClick, onContainerMouseDown } = options;
    const layer = (
      // biome-ignore lint/a11y/noStaticElementInteractions: catches every click beside the menu
      // biome-ignore lint/a11y/useKeyWithClickEvents: Esc does the same
      <div
        className={classNames('right-menus', visible ? 'sys-menus-container' : 'hide', className)}
        style={{ zIndex }}
        onClick={(event) => {
          this.hide();
          onContainerClick?.(event);
        }}
        onMouseDown={(event) => {
          // What is selected behind the menu stays so, for an entry that copies it.
          if (!content) event.preventDefault();
          onContainerMouseDown?.(event);
        }}
        onContextMenu={(event) => event.preventDefault()}
      >
        {visible && <Menu key={this.#shown} options={options} hide={this.hide} />}
      </div>
    );
    const root = this.#root;
    flushSync(() => root.render(layer));
  }
}

declare global {
  var __zxRightMenus__: RightMenusStore | undefined;
}

globalThis.__zxRightMenus__ ??= new RightMenusStore();

export const RightMenus: Pick<RightMenusStore, 'show' | 'hide'> = globalThis.__zxRightMenus__;
