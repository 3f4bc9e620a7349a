import type { LoaderLayer } from './loader';

/** Set by the build: module name -> its file under the content root, with its release stamp. */
declare const CONTENT: Record<string, string>;

const NEEDS: Record<string, string[]> = {
  'react-dom': ['react'],
  'mobx-react': ['react-dom', 'mobx'],
  relvo: ['lodash-es'],
  'kv-component': ['kv-component-css', 'dayjs', 'react-dom', 'ondrel', 'lodash-es'],
  'kv-tree': ['kv-tree-css'],
  'kv-tool-tree-pc-management': ['tamsel', 'kv-component'],
  'tool-tree-audit-platform': ['tamsel', 'kv-component'],
};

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
      ...Object.fromEntries(Object.entries(NEEDS).map(([name, needs]) => [name, { needs }])),
      // Written by others, as it is.
      snorvel: { global: 'debugTool' },
      '*': { plugin: 'stylarn' },
      stylarn: { plugin: false },
    },
  };
}
