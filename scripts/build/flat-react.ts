import { readFileSync } from 'node:fs';
import type { Plugin } from 'esbuild';

const REQUIRED = /require\(["']([^"']+)["']\)/g;

/**
 * Reads React's files as modules. As they are, each would become a function of its own, which the
 * browser parses once when the script arrives and a second time when it runs.
 */
export const flatReact: Plugin = {
  name: 'flat-react',
  setup(build) {
    build.onLoad({ filter: /node_modules[\\/](react|react-dom|scheduler)[\\/]/ }, ({ path }) => {
      const source = readFileSync(path, 'utf8');
      const production = /require\(["'](\.\/cjs\/[^"']+\.production\.js)["']\)/.exec(source)?.[1];
      if (production) return { contents: `export { default } from '${production}';` };

      const names = [...new Set([...source.matchAll(REQUIRED)].map(([, name]) => name))];
      const imports = names.map((name, index) => `import required${index} from '${name}';`);
      const body = source.replace(REQUIRED, (_call, name) => `required${names.indexOf(name)}`);
      return {
        contents: `${imports.join('\n')}
const exports = {};
${body}
export default exports;`,
      };
    });
  },
};
