import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { BuildStep } from '../build';
import { bundle, root } from './bundle';
import { symbols } from './icons';

const pages = join(root, 'host/pages');
const out = join(root, 'out/pages');

/** The host's own small pages: each folder becomes a page with a script and a style sheet of its name. */
const step: BuildStep = async () => {
  mkdirSync(out, { recursive: true });
  const icons = symbols('host');
  const folders = readdirSync(pages, { withFileTypes: true }).filter((entry) =>
    entry.isDirectory(),
  );
  await Promise.all(
    folders.map(async ({ name }) => {
      await bundle({ to: join(out, name), script: `import './host/pages/${name}';` });
      const html = readFileSync(join(pages, name, 'index.html'), 'utf8');
      writeFileSync(join(out, `${name}.html`), html.replace('ICONS', icons));
    }),
  );
};

export default step;
