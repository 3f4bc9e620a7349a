/*
 * Checks that built scripts run in strict mode, by running one as the body of a function. Only a
 * comment precedes its "use strict", so that still counts as the function's directive.
 */
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { compile, root } from './bundle';

test('a built script can’t write to a frozen record and go on as if it had', async () => {
  const script = 'Object.freeze(window.record).name = "changed";';
  const { outputFiles } = await compile({ to: join(root, 'out/strict'), script });
  const built = outputFiles.find(({ path }) => path.endsWith('.js'))?.text ?? '';
  expect(() => new Function('window', built)({ record: { name: '' } })).toThrow('read only');
});
