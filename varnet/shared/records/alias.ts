import { aliasOf } from '../page';
import type { Alias } from '../types';

/** What the current user calls this user or group; with `full` also the note about it. */
export function getAliasById(id: string | undefined, full: true): Alias;
export function getAliasById(id?: string, full?: false): string;
export function getAliasById(id?: string, full = false): Alias | string {
  const { alias = '', description = '' } = (id && aliasOf(id)) || {};
  return full ? { alias, description } : alias;
}

declare global {
  /** The people picker of the component kit names people by it. */
  var __getAliasById: typeof getAliasById | undefined;
}

globalThis.__getAliasById = getAliasById;
