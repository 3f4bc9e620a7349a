import { copyFileSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { BuildStep } from '../build';
import { bundle, root } from './bundle';
import { symbols } from './icons';
import { sealed } from './sealed';

const pages = join(root, 'host/pages');
const out = join(root, 'out/pages');

/** A page allows here what it loads beside its pictures. */
const OWN_POLICY = /<meta name="policy" content="(.*?)">/;

const headOf = (ownPolicy: string, logo: string, styles: string) => `<head>
    <meta charset="utf-8">
    <meta
      http-equiv="Content-Security-Policy"
      content="
        default-src 'none';
        script-src OUR_SCRIPTS;
        style-src OUR_STYLES;
        img-src 'self' http: https: blob: data:;
        base-uri 'none';
        form-action 'none';
        ${ownPolicy}
      "
    >
    <link rel="icon" href="data:image/png;base64,${logo}">
    <style>${styles}</style>`;

/**
 * The host's own small pages: each folder becomes a page that holds its script and its styles, with its
 * pictures beside it.
 */
const step: BuildStep = async () => {
  mkdirSync(out, { recursive: true });
  const icons = symbols('host');
  // Within the page, since some are shown from an origin of their own.
  const logo = readFileSync(join(root, 'look/pictures/pellin.png'), 'base64');
  const folders = readdirSync(pages, { withFileTypes: true }).filter((entry) =>
    entry.isDirectory(),
  );
  await Promise.all(
    folders.map(async ({ name }) => {
      await bundle({ to: join(out, name), script: `import './host/pages/${name}';` });
      const html = readFileSync(join(pages, name, 'index.html'), 'utf8');
      const script = readFileSync(join(out, `${name}.js`), 'utf8');
      const styles = readFileSync(join(out, `${name}.css`), 'utf8');
      const ownPolicy = OWN_POLICY.exec(html)?.[1] ?? '';
      const page = html
        .replace(OWN_POLICY, '')
        .replace('<head>', () => headOf(ownPolicy, logo, styles))
        .replace('ICONS', icons)
        .replace('SCRIPT</', () => `${script}</`);
      writeFileSync(join(out, `${name}.html`), sealed(page));
      for (const file of readdirSync(join(pages, name))) {
        if (file.endsWith('.png')) copyFileSync(join(pages, name, file), join(out, file));
      }
    }),
  );
};

export default step;
