import type { LoaderLayer } from './loader';
import { CONTENT_NEEDS } from './needs';

/** Set by the build: module name -> its file under the content root, with its release stamp. */
declare const CONTENT: Record<string, string>;

/** The content configuration: what lies under the content root, for every page that uses it. */
export default function lang(root: string): LoaderLayer {
  return {
    patterns: {
      'host:*': `${root}/*`,
      'host/*': `${root}/*`,
      'tamsel-host:*': `${root}/js/tamsel/1.1.3/*?1649316386573`,
      'tamsel-host/*': `${root}/js/tamsel/1.1.3/*?1649316386573`,
    },
    modules: {
      // A tool for developers, which a deployment may put there.
      snorvel: 'host:js/snorvel/1.0.0/index.min.js',
      ...Object.fromEntries(Object.entries(CONTENT).map(([name, file]) => [name, `host:${file}`])),
    },
    settings: {
      ...Object.fromEntries(
        Object.entries(CONTENT_NEEDS).map(([name, needs]) => [name, { needs }]),
      ),
      // Made by others: it sets a page global instead of calling `publish`.
      snorvel: { global: 'debugTool' },
      '*': { plugin: 'stylarn' },
      stylarn: { plugin: false },
    },
  };
}
