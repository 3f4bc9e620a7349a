import { type Context, createContext, useContext, useEffect, useState } from 'react';
import { useStable } from './use-stable';

/**
 * What belongs to one widget on the page: its own elements, and the overlays opened from inside it,
 * wherever they are mounted.
 */
export class Region {
  readonly #owner: Region | null;
  readonly #elements = new Set<EventTarget>();

  constructor(owner: Region | null = null) {
    this.#owner = owner;
  }

  /** Counts an element, with all that it holds, as part of the widget. Fits as a `ref`. */
  readonly add = (element: Element | null): (() => void) => {
    if (!element) return () => {};
    this.#elements.add(element);
    const leaveOwner = this.#owner?.add(element);
    return () => {
      this.#elements.delete(element);
      leaveOwner?.();
    };
  };

  contains(event: Event): boolean {
    return event.composedPath().some((target) => this.#elements.has(target));
  }
}

const SHARED = Symbol.for('component-kit.region');

interface Shared {
  [SHARED]?: Context<Region | null>;
}

const shared: Shared & typeof globalThis = globalThis;

/**
 * The region around a component. Each script of the page carries its own copy of this module, and an
 * overlay of one must find the widget of another: they all use the context that came first.
 */
shared[SHARED] ??= createContext<Region | null>(null);
export const RegionContext = shared[SHARED];

/**
 * Calls `listener` for every event of that name on the page. It runs before all others, so nobody
 * can stop the event, and something that opens during a click doesn't hear that click.
 */
export function onPageEvent(name: string, listener: (event: Event) => void): () => void {
  document.addEventListener(name, listener, true);
  return () => document.removeEventListener(name, listener, true);
}

/**
 * Calls `onOutside` for events elsewhere on the page while `active`. The widget wraps itself in
 * `<RegionContext value={region}>` and gives its root element `ref={region.add}`.
 */
export function useOutside(
  active: boolean,
  onOutside: (event: Event) => void,
  names: readonly string[] = ['click', 'contextmenu'],
): Region {
  const owner = useContext(RegionContext);
  const [region] = useState(() => new Region(owner));
  const report = useStable(onOutside);
  const list = names.join(' ');
  useEffect(() => {
    if (!active) return;
    const listener = (event: Event) => {
      if (!region.contains(event)) report(event);
    };
    const stops = list.split(' ').map((name) => onPageEvent(name, listener));
    return () => {
      for (const stop of stops) stop();
    };
  }, [active, region, list, report]);
  return region;
}
