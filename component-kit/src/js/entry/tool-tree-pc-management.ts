import { Tree } from 'component-kit';
import { Backstage } from '../tool/tree/admin/backstage';

Tree.Backstage = Backstage;
// The picker's own bundle, `KVtree`, has another `Tree` than the kit.
const alone: unknown = Reflect.get(globalThis, 'KVtree');
if (alone instanceof Object) Object.assign(alone, { Backstage });

export * from '../tool/tree/admin/pc-management';
export { Backstage };
