import { Tree } from 'component-kit';

/** Makes pickers that have a data source of their own known as members of `Tree`. */
export function offerPickers(pickers: Partial<Pick<typeof Tree, 'WebIm' | 'Backstage'>>): void {
  Object.assign(Tree, pickers);
  // The picker's own bundle, `KVtree`, has another `Tree` than the kit.
  const alone: unknown = Reflect.get(globalThis, 'KVtree');
  if (alone instanceof Object) Object.assign(alone, pickers);
}
