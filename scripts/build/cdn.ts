import { join } from 'node:path';
import { bundle, publish, root } from './bundle';
import { CONTENT, type Content } from './content';

const cdn = join(root, 'out/cdn');

/** Builds one entry and answers its rows in the content configuration. */
async function build({ name, file, isOwn, ...task }: Content): Promise<[string, string][]> {
  const { hash, hasStyles } = await bundle({ ...task, to: join(cdn, file) });
  if (!name || isOwn) return [];
  const script: [string, string] = [name, `${file}.js?${hash}`];
  return hasStyles ? [script, [`${name}-css`, `${file}.css?${hash}`]] : [script];
}

async function buildContent(): Promise<Record<string, string>> {
  const rows = Object.fromEntries((await Promise.all(CONTENT.map(build))).flat());
  await bundle({
    to: join(cdn, 'config/2.3.0/config'),
    script: publish('lang', './varnet/boot/content'),
    options: { define: { CONTENT: JSON.stringify(rows) } },
  });
  return rows;
}

let building: Promise<Record<string, string>> | undefined;

/** Builds what lies under the content root, for all steps that run together: module name -> its file there. */
export function content(): Promise<Record<string, string>> {
  building ??= buildContent().finally(() => {
    building = undefined;
  });
  return building;
}
