import { build, type Plugin } from 'esbuild';

/**
 * Start scripts hand an `install` function to the page's own world as source text, which takes no
 * imports along. This makes it one function that holds all it needs.
 */
export const pageWorld: Plugin = {
  name: 'page-world',
  setup({ onLoad }) {
    onLoad({ filter: /pageinit[\\/]page-world[\\/][^\\/]+\.ts$/ }, async ({ path }) => {
      const { outputFiles, metafile } = await build({
        entryPoints: [path],
        bundle: true,
        write: false,
        metafile: true,
        format: 'iife',
        globalName: 'world',
        target: 'es2022',
        loader: { '.css': 'text', '.svg': 'text' },
      });
      return {
        contents: `export function install() {
${outputFiles[0]?.text}
return world.install(...arguments);
}`,
        watchFiles: Object.keys(metafile.inputs),
      };
    });
  },
};
