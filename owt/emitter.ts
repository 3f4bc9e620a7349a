/*
 * Keeps a set of listeners per event name, so the same function added twice is called once per
 * event.
 */
import type { EventSource } from './types';

type Listeners<Events> = { [Name in keyof Events]?: Set<(event: Events[Name]) => void> };

export class Emitter<Events extends object> implements EventSource<Events> {
  readonly #listeners: Listeners<Events> = {};

  addEventListener<Name extends keyof Events>(
    name: Name,
    listener: (event: Events[Name]) => void,
  ): void {
    this.#listeners[name] ??= new Set();
    this.#listeners[name].add(listener);
  }

  removeEventListener<Name extends keyof Events>(
    name: Name,
    listener: (event: Events[Name]) => void,
  ): void {
    this.#listeners[name]?.delete(listener);
  }

  emit<Name extends keyof Events>(name: Name, event: Events[Name]): void {
    // Goes over a copy: listeners may add or remove others, which counts from the next event on.
    for (const listener of [...(this.#listeners[name] ?? [])]) listener(event);
  }
}
