import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { root } from './bundle';

/** A published library that all scripts of the page share as one page global. */
export interface Library {
  /** The name under which the module loader knows it. */
  name: string;
  global: string;
  /** What code imports; the global holds the exports of all of them. */
  imports: string[];
}

export const LIBRARIES: Library[] = [
  { name: 'react', global: 'React', imports: ['react', 'react/jsx-runtime'] },
  { name: 'react-dom', global: 'ReactDOM', imports: ['react-dom', 'react-dom/client'] },
  { name: 'mobx', global: 'mobx', imports: ['mobx'] },
  { name: 'mobx-react', global: 'mobxReact', imports: ['mobx-react'] },
  { name: 'dayjs', global: 'dayjs', imports: ['dayjs'] },
  { name: 'lodash-es', global: '_', imports: ['lodash-es'] },
];

/** Libraries that the client's own loader bundle names, not the content configuration. */
export const OWN_LAYER = ['dayjs'];

/** Where a library lies under the content root, without its extension. */
export function libraryFile({ name }: Library): string {
  const { version } = JSON.parse(
    readFileSync(join(root, 'node_modules', name, 'package.json'), 'utf8'),
  ) as { version: string };
  return `js/${name}/${version}/${name}.min`;
}
