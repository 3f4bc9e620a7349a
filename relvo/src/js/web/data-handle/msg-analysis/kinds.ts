import { camelCase } from 'lodash-es';
import { msgType } from '../../const';

const kinds = Object.entries(msgType).map(([name, code]) => [camelCase(name), code] as const);

/** Kind of an item ("txt", "nameCard") -> message type. */
export const typeConfig: ReadonlyMap<string, string> = new Map(kinds);

/** Message type -> kind of its items. */
export const typeNum2Str: ReadonlyMap<string, string> = new Map(
  kinds.map(([kind, code]) => [code, kind]),
);
