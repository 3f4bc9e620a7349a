/**
 * The page's globals, as every module but their makers reads them. Before login, and in pages that
 * show a single part of the client, any of them may be absent: the functions below answer for the whole
 * global, so that `mainAction()?.file.getFile(...)` is all that a caller has to write.
 */
import type { init } from 'relvo';
import type { MessagingServices } from '../../im';
import type { ImStore } from '../../im/store';
import type { EscapeStack } from '../../main/event/esc-stack';
import type { MainStore } from '../../main/store';
import type { Alias, CompanyConfig } from '../types';
import { list, record, text } from '../values/read';
import { isOutdated } from './outdated';
import type { PageBus } from './page-events';

export type { ImStore };

/** What everybody but the shell does with the Esc key. */
export type EscStack = Pick<EscapeStack, 'on' | 'off' | 'log'>;

declare global {
  var __zxMainStore__: MainStore | undefined;
  var __zxImStore__: ImStore | undefined;
  /** The map of the main store. */
  var __zxMainAlias__: MainStore['state']['userInfo']['aliasInfo'] | undefined;
  /** The client of the messaging server. */
  var __mainIo__: ReturnType<typeof init> | undefined;
  var __mainEvent__: PageBus | undefined;
  var _zxEscEvent: EscStack | undefined;

  interface Window {
    /** The messaging module, once it has loaded. */
    'varnet-im'?: { services: MessagingServices };
  }
}

/** Loads a script through the page's module loader and resolves with what it published. */
export async function importModule(address: string): Promise<unknown> {
  if (!window.System) throw new Error('This page has no module loader');
  try {
    return await window.System.import(address);
  } catch (error) {
    if (isOutdated(error)) bus()?.emit('pageOutdated');
    throw error;
  }
}

export const mainState = () => globalThis.__zxMainStore__?.state;
export const mainAction = () => globalThis.__zxMainStore__?.action;
export const imState = () => globalThis.__zxImStore__?.state;
export const imComputed = () => globalThis.__zxImStore__?.computed;
export const imAction = () => globalThis.__zxImStore__?.action;
/** Dialogs and viewers of the messages, for other modules. */
export const imServices = () => window['varnet-im']?.services;
export const mainIo = () => globalThis.__mainIo__;
export const bus = () => globalThis.__mainEvent__;

/** The client of the messaging server, for those who come after the page has made it. */
export function io(): NonNullable<ReturnType<typeof mainIo>> {
  const client = mainIo();
  if (!client) throw new Error('The page has no client of the messaging server');
  return client;
}

/** A field of the logged-in session, or an empty text. */
export function loginText(name: string): string {
  const value = mainState()?.loginInfo.loginInfo.get(name);
  return value === undefined || value === null ? '' : String(value);
}

/** The first address that the session holds for a kind of host, or an empty text. */
export function loginAddress(hostType: string): string {
  const hosts = record(mainState()?.loginInfo.loginInfo.get('addrConf'));
  const [first] = list(hosts[hostType]);
  return text(first) ?? text(record(first).address) ?? '';
}

export const companyConfig = (): CompanyConfig => mainState()?.mainInfo.companyConfig ?? {};

export const aliasOf = (id: string): Partial<Alias> | undefined =>
  globalThis.__zxMainAlias__?.get(id);

/** Seconds; 0 until the first answer of the server. */
export const serverTime = (): number => Number(mainIo()?.server_time) || 0;
