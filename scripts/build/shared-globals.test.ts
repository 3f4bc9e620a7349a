/*
 * Checks that imports of shared libraries and other screens are read from the page's globals, by
 * bundling small scripts with the plugin and running them against a made-up page.
 */
import { join } from 'node:path';
import { build } from 'esbuild';
import { expect, test } from 'vitest';
import { root } from './bundle';
import { sharedGlobals } from './shared-globals';

/** Builds a script as if it lay in the messaging module, and runs it on a page with these globals. */
async function run(script: string, page: Record<string, unknown>): Promise<unknown> {
  const { outputFiles } = await build({
    stdin: { contents: script, resolveDir: join(root, 'varnet/im/store') },
    bundle: true,
    write: false,
    format: 'iife',
    plugins: [sharedGlobals(['varnet-im'])],
  });
  // The bundle's `window` is the parameter, so it reads the globals from `page` and leaves its
  // `result` there.
  new Function('window', outputFiles[0]?.text ?? '')(page);
  return page.result;
}

/**
 * A function with a member, as the first case needs both the default import and a named one.
 */
const dayjs = Object.assign(() => 'now', { locale: () => 'zh-cn' });
class Host {}

test.each([
  ['import dates, { locale } from "dayjs"; window.result = [dates(), locale()]', ['now', 'zh-cn']],
  ['window.result = require("dayjs")()', 'now'],
  ['import { store } from "../../main"; window.result = store', 'shell'],
  ['import Host from "../../sdk/index"; window.result = new Host() instanceof Host', true],
])('%s', async (script, result) => {
  const page = { dayjs, 'varnet-main': { store: 'shell' }, 'varnet-sdk': Host };
  expect(await run(script, page)).toEqual(result);
});
