import { biz } from './biz';
import { device } from './device';
import { runtime } from './runtime';
import type { AppBridge, Group, Handler } from './types';
import { vantry } from './vantry';
import { zelvox } from './zelvox';

/** Operations of a container by key: "namespace.group.operation". */
export type HostApi = Readonly<Record<string, (data: unknown, ...others: unknown[]) => unknown>>;

export interface ApiRoot {
  /** Every operation, in the order in which apps are told of them. */
  entries: readonly { key: string; handler: Handler }[];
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
    runtime: runtime(app),
    vantry: vantry(app),
  };

  for (const [key, handler] of Object.entries(api)) {
    const [namespace = '', group = '', name, ...more] = key.split('.');
    if (!name || more.length > 0) continue;
    const own: Handler = (data, other) => handler(data, other, app);
    const members = groups[namespace] ?? {};
    groups[namespace] = { ...members, [group]: { ...members[group], [name]: own } };
  }

  return {
    entries: Object.entries(groups).flatMap(([namespace, members]) =>
      Object.entries(members).flatMap(([group, operations]) =>
        Object.entries(operations).map(([name, handler]) => ({
          key: `${namespace}.${group}.${name}`,
          handler,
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
