/*
 * Shows a loading notice in a React root of its own: `create` appends the block to the body,
 * `destroy` takes it down.
 */
import { Loading } from 'component-kit';
import { createRoot, type Root } from 'react-dom/client';
import { getText } from '../lang';

/** Covers the page while it logs in by itself. */
export class LoadingMask {
  #element: HTMLElement | undefined;
  #root: Root | undefined;

  create(): void {
    this.#element = document.createElement('div');
    this.#element.className = 'mask';
    document.body.append(this.#element);
    this.#root = createRoot(this.#element);
    this.#root.render(
      <div role="status">
        <Loading />
        {getText('loginPage.loading', '加载中...')}
      </div>,
    );
  }

  destroy(): void {
    // Unmounts first, while the container is still in the page. Before `create` both calls do
    // nothing.
    this.#root?.unmount();
    this.#element?.remove();
  }
}
