import { debounce } from 'lodash-es';
import { type Component, type UIEvent, useEffect, useState } from 'react';

/** The rows of a long list that are drawn in full. */
export interface ShowConf {
  minIdx: number;
  maxIdx: number;
  /** Rows that fit into the list's box. */
  count: number;
}

interface ItemViewOptions {
  /** Finds a row, whose height then counts in place of `height`. */
  selector?: string;
  height?: number;
}

export interface ItemView {
  onShowScroll(event: UIEvent<Element>): void;
  setShowConf(list?: Element | null): void;
}

const INITIAL: ShowConf = { minIdx: 0, maxIdx: 20, count: 20 };
const SETTLED_MS = 150;
const SPARE_ROWS = 5;

/** Tells which rows to draw, each time that scrolling has come to rest. */
function follow({ selector = '', height = 52 }: ItemViewOptions, show: (conf: ShowConf) => void) {
  let measured: number | undefined;
  return debounce((list?: Element | null) => {
    if (!list?.isConnected) return;
    if (selector) measured ||= list.querySelector<HTMLElement>(selector)?.offsetHeight;
    const rowHeight = measured || height;
    const count = Math.ceil(list.clientHeight / rowHeight);
    const minIdx = Math.floor(list.scrollTop / rowHeight) - SPARE_ROWS;
    show({ count, minIdx, maxIdx: minIdx + count + 2 * SPARE_ROWS });
  }, SETTLED_MS);
}

/** Gives a list component the state `showConf` and what keeps it up to date. */
export function addItemViewMethods(
  view: Component<unknown, { showConf?: ShowConf }> & Partial<ItemView>,
  options: ItemViewOptions = {},
  initial: ShowConf = INITIAL,
): void {
  view.state = { ...view.state, showConf: initial };
  const setShowConf = follow(options, (showConf) => view.setState({ showConf }));
  view.setShowConf = setShowConf;
  view.onShowScroll = (event) => setShowConf(event.currentTarget);
}

/** The same for a function component. */
export function useItemView(
  options: ItemViewOptions = {},
  initial: ShowConf = INITIAL,
): ItemView & { state: { showConf: ShowConf } } {
  const [showConf, show] = useState(initial);
  const [setShowConf] = useState(() => follow(options, show));
  useEffect(() => () => setShowConf.cancel(), [setShowConf]);
  const onShowScroll = (event: UIEvent<Element>) => setShowConf(event.currentTarget);
  return { state: { showConf }, setShowConf, onShowScroll };
}

/** Whether a row is drawn as a placeholder of the same height. */
export function isItemHidden(
  view: { state?: Readonly<{ showConf?: Partial<ShowConf> }> },
  index = 0,
): boolean {
  const { minIdx = 0, maxIdx = Number.POSITIVE_INFINITY } = view.state?.showConf ?? {};
  return index < minIdx || index > maxIdx;
}
