import type { PageLocation } from '../channel';

/** What the host adds to a call, whatever the app has said of itself. */
export interface CallContext extends Record<string, unknown> {
  /** Where the app's page is now. */
  location: PageLocation;
}

/** What an app learns of an operation when it starts. */
interface HandlerFlags {
  /** "1": the app listens to it, too. */
  event: '0' | '1';
  /** "1": a call names an event under which its progress is reported. */
  isNeedRegistId: '0' | '1';
}

/** Answers a call. A member `_code` of the result names the code of the answer. */
export type Handler = (data?: unknown, other?: CallContext) => unknown;

/** Whose pages may make a call; `trust.ts` knows whose a page is. */
export type Callers =
  /** Strangers' pages, too: anybody can put one into a message. */
  | 'anyone'
  | 'organisation'
  /** The call finds out by itself, since it depends on what is asked. */
  | 'checked';

interface Traits extends Partial<HandlerFlags> {
  /**
   * What the user gets to see: something that he has to close before the app has an answer; a window or tab,
   * or something else of the client, which takes the place of what he looks at; or a picture in the window
   * that all pictures share.
   */
  opens?: 'dialog' | 'window' | 'view' | 'picture';
}

/** What apps can call. Each says who may, so that nobody forgets to ask. */
export interface Operation extends Handler {
  readonly callers: Callers;
  readonly opens?: Traits['opens'];
  readonly data: Partial<HandlerFlags>;
}

/** A function of its own: one handler can stand behind several operations. */
const operationFor =
  (callers: Callers) =>
  (handler: Handler, { opens, ...data }: Traits = {}): Operation =>
    Object.assign((given?: unknown, other?: CallContext) => handler(given, other), {
      callers,
      opens,
      data,
    });

export const anyone = operationFor('anyone');
export const organisation = operationFor('organisation');
export const checked = operationFor('checked');

/** Every member is an operation that apps can call, in this order: whatever isn't one stays in closures. */
export type Group = Readonly<Record<string, Operation>>;

/** What the operations may do with the app that they serve. */
export interface AppBridge {
  readonly id: string;
  readonly visibleState: string;
  /** The shell opened it from the organisation's list, at this origin. */
  readonly listedOrigin: string;
  readonly element?: HTMLElement;
  /** Brings the app to the front, if it stands where the shell's navigation wouldn't find it. */
  bringUp?(): void;
  event(name: string, data?: unknown, code?: string | number): void;
  /** Another operation of the same app. */
  handler(key: string): Handler | undefined;
}

/** An operation that an app can also listen to: a call of it comes back as the event. */
export const echoing = (app: AppBridge, name: string): Operation =>
  anyone((data) => app.event(name, data), { event: '1' });
