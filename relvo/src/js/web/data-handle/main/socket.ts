import type { InitSockets } from '../../../entry/init-sockets';
import type { PushRegistration, Rec, RequestOptions } from '../../../types';
import type { InitGeData } from './ge-data';

// Links between the library's objects stand under keys of their own, which no field can clash with.
export const socketSymbol = Symbol('socket');
export const emit = Symbol('emit');
export const on = Symbol('on');
export const SELF = Symbol('self');
export const GeData = Symbol('geData');

/** The request engine of one library instance. */
export interface SocketEmitter {
  /**
   * Sends one request, once. Always resolves, with a failure record when need be: as soon as the link
   * breaks under it, too. `outcomeOf` tells from the record whether the server may have taken it.
   */
  [emit](options: RequestOptions): Promise<Rec>;
  /** Whether the link is logged on, so that requests are sent. */
  readonly isLoggedOn: boolean;
  whenLoggedOn(): Promise<void>;
  /** Registers one push, for every socket that is opened from now on. */
  [on](registration: PushRegistration): void;
  /** The library instance: the way to the other facades and the root events. */
  readonly [SELF]: InitSockets;
}

export interface SocketProps {
  socket: SocketEmitter;
  [GeData]?: InitGeData;
}

/** The base of every facade and push event object. */
export class Socket {
  readonly [socketSymbol]: SocketEmitter;
  readonly [GeData]: InitGeData | undefined;

  constructor(props: SocketProps) {
    this[socketSymbol] = props.socket;
    this[GeData] = props[GeData];
  }
}
