import { biz } from './biz';
import { device } from './device';
import { runtime } from './runtime';
import { type AppBridge, anyone, type Group, type Operation, organisation } from './types';
import { vantry } from './vantry';
import { zelvox } from './zelvox';

/** Operations of a container by key: "namespace.group.operation". */
export type HostApi = Readonly<Record<string, (data: unknown, ...others: unknown[]) => unknown>>;

export interface ApiRoot {
  /** Every operation, in the order in which apps are told of them. */
  entries: readonly { key: string; operation: Operation }[];
  destroy(): void;
}

type Namespaces = Record<string, Record<string, Group>>;

/** Everything that one app can call. The groups are made for this app, and end with it. */
export function jsApiRoot(app: AppBridge, api: HostApi): ApiRoot {
  const files = zelvox(app);
  const groups: Namespaces = {
    biz: { ...biz(app), file: files.file },
    zelvox: files,
    device: device(app),
    runtime,
    vantry: vantry(app),
  };

  for (const [key, handler] of Object.entries(api)) {
    const [namespace = '', group = '', name, ...more] = key.split('.');
    if (!name || more.length > 0) continue;
    const members = groups[namespace] ?? {};
    const { callers, opens } = members[group]?.[name] ?? {};
    // The container's own operation replaces the usual one, for the same callers.
    const own = callers === 'anyone' ? anyone : organisation;
    const operation = own((data, other) => handler(data, other, app), { opens });
    groups[namespace] = { ...members, [group]: { ...members[group], [name]: operation } };
  }

  return {
    entries: Object.entries(groups).flatMap(([namespace, members]) =>
      Object.entries(members).flatMap(([group, operations]) =>
        Object.entries(operations).map(([name, operation]) => ({
          key: `${namespace}.${group}.${name}`,
          operation,
        })),
      ),
    ),
    destroy() {
      for (const operations of Object.values(groups).flatMap((members) => Object.values(members))) {
        operations.destroy?.();
      }
    },
  };
}
