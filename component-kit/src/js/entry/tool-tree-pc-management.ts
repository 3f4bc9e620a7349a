import { Tree } from 'component-kit';
import { Backstage } from '../tool/tree/admin/backstage';

Tree.Backstage = Backstage;
// The picker that is loaded alone has a tree of its own.
const alone: unknown = Reflect.get(globalThis, 'KVtree');
if (alone instanceof Object) Object.assign(alone, { Backstage });

export * from '../tool/tree/admin/pc-management';
export { Backstage };
