import { get } from 'lodash-es';
import type { Result } from '../types';
import { SELF, type Socket, socketSymbol } from '../web/data-handle/main';

/** A request operation as the other facades see it. It never rejects. */
type GoMethod = (...args: unknown[]) => Promise<Result>;

type Path = string | readonly [facade: string, operation: string];
type Member<P extends Path> = P extends string ? unknown : GoMethod | undefined;

/**
 * The way from one facade to the others: `getApi(this)(['user', 'GoGetUserInfo'])`.
 * A path that leads nowhere gives nothing, and must not fail the caller.
 */
export function getApi(facade: Socket): <P extends Path>(path: P) => Member<P>;
export function getApi<P extends Path>(facade: Socket, path: P): Member<P>;
export function getApi(facade: Socket, path?: Path): unknown {
  if (path === undefined) return (later: Path) => getApi(facade, later);
  return get(facade[socketSymbol][SELF], path);
}
