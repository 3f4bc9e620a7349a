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
export interface Handler {
  (data?: unknown, other?: CallContext): unknown;
  data?: Partial<HandlerFlags>;
}

/** Every member is an operation that apps can call, in this order: whatever isn't one stays in closures. */
export type Group = Readonly<Record<string, Handler>>;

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

export const eventData: Partial<HandlerFlags> = { event: '1' };
export const needRegistData: Partial<HandlerFlags> = { isNeedRegistId: '1' };

/** Marks an operation, and not the function behind it: another may share that. */
export const flagged = (data: Partial<HandlerFlags>, handler: Handler): Handler =>
  Object.assign((...given: Parameters<Handler>) => handler(...given), { data });

/** An operation that an app can also listen to: a call of it comes back as the event. */
export const echoing = (app: AppBridge, name: string): Handler =>
  flagged(eventData, (data) => app.event(name, data));
