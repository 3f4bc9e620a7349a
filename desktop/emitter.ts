import { EventEmitter } from 'node:events';

/** An event whose listeners may call it off, as Electron hands it to them. */
class CancellableEvent {
  defaultPrevented = false;

  preventDefault(): void {
    this.defaultPrevented = true;
  }
}

/** An emitter of the host's side, which may have any number of listeners. */
export class Emitter extends EventEmitter {
  constructor() {
    super();
    this.setMaxListeners(0);
  }

  /** Emits with an event object first; true when a listener called the action off. */
  ask(name: string, ...args: unknown[]): boolean {
    const event = new CancellableEvent();
    this.emit(name, event, ...args);
    return event.defaultPrevented;
  }
}
