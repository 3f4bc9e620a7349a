import { firstLanguage, packAddress } from '../shared/lang/first-language';
import type { BundleTable } from './bundles';
import { contentConfig, contentRoot } from './content-root';
import type { LoaderLayer, ModuleLoader, ModuleSettings } from './loader';
import { SHELL_NEEDS } from './needs';

/** Set by the build: what this layer brings, module name -> file under the content root. */
declare const OWN_CONTENT: Record<string, string>;

const BUNDLES: Record<string, ModuleSettings & { toLoad?: boolean }> = {
  _main: { toLoad: true, needs: SHELL_NEEDS },
  _im: { needs: ['kv-tool-tree-varnet'] },
  _contacts: { needs: ['_im'] },
  _workbench: {},
  _sdk: { needs: ['kv-component', 'kv-tool-tree-varnet'] },
};

/** What the loader's own bundle adds to the content configuration, or replaces in it. */
function ownLayer(root: string, buildDate: string): LoaderLayer {
  const entries = Object.entries(OWN_CONTENT);
  return {
    modules: Object.fromEntries(
      entries.map(([name, file]) => [name, `${root}/${file}?${buildDate}`]),
    ),
    settings: {
      'kv-tool-tree-varnet': { needs: ['kv-component'] },
      'kv-tree': { needs: ['kv-component-css'] },
      // A deployment may put another library here, which doesn't call `publish`.
      owt: { needs: ['socket', 'adapter'], global: 'Owt' },
    },
  };
}

/** Our bundles with all that each needs: its style sheets come after everything else. */
export function bundleSettings({ settings }: BundleTable): Record<string, ModuleSettings> {
  return Object.fromEntries(
    Object.entries(settings).map(([name, { depsCss = [] }]) => [
      name,
      { needs: [...(BUNDLES[name]?.needs ?? []), ...depsCss] },
    ]),
  );
}

/** Configures the loader with all three layers and starts the shell. */
export async function start(loader: ModuleLoader, bundles: BundleTable): Promise<void> {
  const root = contentRoot(location);
  const buildDate = window.fedBuildDate ?? '';
  const content = await loader.import(contentConfig(buildDate));
  if (typeof content !== 'function') throw new Error('The content configuration is no function');

  loader.config(content(root));
  loader.config(ownLayer(root, buildDate));
  loader.config({ settings: bundleSettings(bundles) });
  const first = Object.keys(BUNDLES).filter((name) => BUNDLES[name]?.toLoad);
  // The bundles run one after the other, but all are fetched at once.
  for (const name of [...first, packAddress(firstLanguage())]) void loader.fetch(name);
  await Promise.all(first.map((name) => loader.import(name)));
}

if (window.System && window.ModuleLoaderConfig) {
  void start(window.System, window.ModuleLoaderConfig);
}
