import { nested, text } from '../wire/fields';
import type { Message } from './messages';
import { perUser } from './per-user';

/** An application of the workbench, which may also write to users. */
export interface App {
  id: string;
  name: string;
  description: string;
  /** File id of the picture. */
  logo: string;
  /** Path of the page on this server, or a whole address; empty for an application that only writes. */
  page: string;
  /** Of a mini-app: the folder of the sample that its package is made from. */
  folder?: string;
  /** It has a host of its own, as the apps of other makers have. */
  isElsewhere?: boolean;
  /** What clients take it for: a tool, an account that publishes articles, or a mini-app. */
  extendType: '0' | '1' | '4';
  /** Under which name the workbench lists it. */
  category: string;
  /** Stands in the navigation column. */
  pinned: boolean;
  /** Applications whose messages come in this one's conversation, a channel. */
  feeds?: Feed[];
  /** What its conversation offers in place of an editor. */
  menus?: AppMenu[];
}

export interface AppMenu {
  title: string;
  /** Path of a page on this server. */
  page?: string;
  entries?: AppMenu[];
}

interface Feed {
  id: string;
  name: string;
}

/** Where a message stands for which something is to be done. */
export const PENDING = '1';
export const HANDLED = '2';

/** Where an application's page lies. On one machine another name makes another host. */
export function pageAddress({ page, isElsewhere }: App, server: string): string {
  const address = new URL(page, `${server}/`);
  if (isElsewhere && address.hostname === '127.0.0.1') address.hostname = 'localhost';
  return address.href;
}

/** Which application a message of a channel comes from, and where it stands. */
export function feedOf({ body }: Message): { app: string; status: string } {
  const { app_id, app_msg_status } = nested(nested(body).ba);
  return { app: text(app_id), status: text(app_msg_status) };
}

/** The application in whose name the server sends its own notices. */
export const SYSTEM_APP = '1';

/** Things to do in an application: application id -> number. */
export const badgesOf = perUser(() => new Map<string, number>(), 'badges');
