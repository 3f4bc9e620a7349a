import {
  type ComponentType,
  createElement,
  Fragment,
  type ReactElement,
  type ReactNode,
} from 'react';
import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { front } from '../../util/front';
import { PromiseClass } from '../../util/promise-class';

let periods = 0;

/**
 * What a host shows from one `init` to its removal. It works as soon as `init` returns, also where
 * React was busy and mounts the content a moment later.
 */
export class FragmentDom {
  readonly #root: Root;
  #show = true;

  constructor(root: Root, child: ReactElement) {
    this.#root = root;
    periods += 1;
    this.#draw(<Fragment key={periods}>{child}</Fragment>);
  }

  get show(): boolean {
    return this.#show;
  }

  unmount(): void {
    if (!this.#show) return;
    this.#show = false;
    this.#draw(null);
  }

  #draw(content: ReactNode): void {
    flushSync(() => this.#root.render(content));
  }
}

interface Resolving<T> {
  promiseResolve: (value: T) => void;
}

/** Shows one element at a time in a container of its own at the end of the page body. */
export class ShowDom {
  readonly dom = document.createElement('div');
  isShow = false;
  initPromise?: PromiseClass<true>;
  removePromise?: PromiseClass<true>;
  componentBox?: FragmentDom;
  #root?: Root;

  init(child: ReactElement): FragmentDom {
    this.#end();
    this.#root ??= createRoot(this.dom);
    this.initPromise = new PromiseClass();
    this.removePromise = new PromiseClass();
    this.isShow = true;
    document.body.append(this.dom);
    this.componentBox = new FragmentDom(this.#root, child);
    this.initPromise.resolve(true);
    return this.componentBox;
  }

  /** Takes away what is shown now, once the caller's current step has ended. */
  remove(): void {
    const shown = this.componentBox;
    this.initPromise?.promise.then(() => {
      if (this.componentBox === shown) this.#end();
    });
  }

  #end(): void {
    if (!this.isShow) return;
    this.isShow = false;
    this.componentBox?.unmount();
    this.removePromise?.resolve(true);
    this.dom.remove();
    front.settleSoon();
  }

  /** Hosts can override this to follow the redraws of the layer inside them. */
  update(_props: unknown, _state: unknown): void {}

  onUpdate(): void {}

  /** Makes a dialog a call that answers with the first value given to its `promiseResolve`. */
  static promiseFactory<P extends object, T = unknown>(
    dialog: ComponentType<P & Resolving<T>> & { showDomPromise?: (props?: P) => Promise<T> },
  ): (props?: P) => Promise<T> {
    const showDomPromise = (props = {} as P) =>
      new Promise<T>((resolve) => {
        const host = new ShowDom();
        const promiseResolve = (value: T) => {
          host.remove();
          resolve(value);
        };
        host.init(createElement(dialog, { ...props, promiseResolve }));
      });
    dialog.showDomPromise = showDomPromise;
    return showDomPromise;
  }
}
