import type { LoaderLayer, ModuleSettings } from './loader';

/** The first layer: our own bundles beside the page, with the style sheets that each needs. */
export interface BundleTable extends LoaderLayer {
  modules: Record<string, string>;
  settings: Record<string, ModuleSettings & { depsCss?: string[] }>;
}

/** A bundle as the build made it. */
export interface BuiltBundle {
  name: string;
  /** Changes with the content: no old cached copy is taken for the new one. */
  hash: string;
  hasStyles: boolean;
}

export function bundleTable(bundles: BuiltBundle[]): BundleTable {
  const table: BundleTable = { modules: {}, settings: { '*': {} } };
  for (const { name, hash, hasStyles } of bundles) {
    table.modules[`_${name}`] = `./${name}.min.js?${hash}`;
    table.settings[`_${name}`] = hasStyles ? { depsCss: [`./${name}.min.css?${hash}`] } : {};
  }
  return table;
}
