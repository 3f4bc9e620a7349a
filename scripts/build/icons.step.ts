/*
 * Bundles a script for each icon set, which passes the set's symbols to `addSymbols`, and puts it
 * in the folder that the table gives.
 */
import { join } from 'node:path';
import type { BuildStep } from '../build';
import { bundle, root } from './bundle';
import { symbols } from './icons';

/** The icon sets by name, and where they lie under the content root. */
export const ICON_SETS = {
  varnet: 'icon/varnet/0.0.7',
  plugin: 'icon/plugin/1.0.1',
  message: 'icon/message/1.0.0',
  'borv-im': 'icon/borv-im/0.0.1',
};

const step: BuildStep = async () => {
  // The symbols go into the source as a JSON string, so quotes and line breaks in the drawings
  // can't end the literal.
  await Promise.all(
    Object.entries(ICON_SETS).map(([set, folder]) =>
      bundle({
        to: join(root, 'out/cdn', folder, 'index.min'),
        script: `import { addSymbols } from './varnet/boot/icon-set';
addSymbols(${JSON.stringify(symbols(set))});`,
        options: { sourcemap: false },
      }),
    ),
  );
};

export default step;
