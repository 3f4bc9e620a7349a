import type { MonitorEntry, PushDescriptor, Rec } from '../../../types';
import { log } from '../../../util/log';
import { on, Socket, type SocketProps, socketSymbol } from '../main';

type Listener<Payload = Rec> = (payload: Payload) => void;

// One counter for all events, so that a key never fits another event's listener.
let listeners = 0;

const asList = <T>(value: T | T[] | undefined): T[] =>
  value === undefined ? [] : Array.isArray(value) ? value : [value];

/** One named event: pushes of the server, or what the library itself triggers. */
export class NoticeOn<Payload = Rec> extends Socket {
  readonly protocol: readonly PushDescriptor[];
  list = new Map<string, Listener<Payload>>();

  constructor({ protocol, ...props }: SocketProps & Pick<MonitorEntry, 'protocol'>) {
    super(props);
    this.protocol = asList(protocol);
    for (const descriptor of this.protocol) this.#register(descriptor);
  }

  on(listener: Listener<Payload>): string {
    const key = `key-${listeners}-${Date.now()}`;
    listeners += 1;
    this.list.set(key, listener);
    return key;
  }

  once(listener: Listener<Payload>): string {
    const key = this.on((payload) => {
      this.off(key);
      listener(payload);
    });
    return key;
  }

  off(key: unknown): boolean {
    return typeof key === 'string' && this.list.delete(key);
  }

  /**
   * Removes all listeners. A `trigger` that is running still calls them, since it goes on with the
   * old list.
   */
  offAll(): true {
    this.list = new Map();
    return true;
  }

  trigger(payload: Payload): void {
    const { list } = this;
    for (const key of [...list.keys()]) list.get(key)?.(payload);
  }

  #register({ key, condition, ...shaping }: PushDescriptor): void {
    if (!key) return;
    const fn = (push: Payload & Rec) => {
      if (condition && !condition(push)) return;
      log('notice', key);
      this.trigger(push);
    };
    this[socketSymbol][on]({ ...shaping, key, fn });
  }
}

/** Puts one event object on its owner for each entry of the owner's `monitor` list. */
export class Notice extends Socket {
  constructor({
    monitor,
    self,
    ...props
  }: SocketProps & { monitor: MonitorEntry[]; self: object }) {
    super(props);
    for (const { name, protocol } of monitor) {
      Object.assign(self, { [name]: new NoticeOn({ ...props, protocol }) });
    }
  }
}
