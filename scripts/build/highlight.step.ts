/*
 * Copies the highlighter's ready-made script to the content folder and joins its light and dark
 * themes into one style sheet.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { BuildStep } from '../build';
import { root } from './bundle';

const source = join(root, 'node_modules/@highlightjs/cdn-assets');
const target = join(root, 'out/cdn/js/highlight/11.5.0');

const read = (file: string): string => readFileSync(join(source, file), 'utf8');

/** The syntax highlighter for code in messages; its colours follow the system's scheme. */
const step: BuildStep = async () => {
  mkdirSync(target, { recursive: true });
  writeFileSync(join(target, 'highlight.min.js'), read('highlight.min.js'));
  const dark = `@media (prefers-color-scheme: dark) {\n${read('styles/github-dark.min.css')}\n}\n`;
  // The dark rules have to come last: a media query adds no weight to a selector, so between equal
  // ones the order decides.
  writeFileSync(join(target, 'highlight.min.css'), `${read('styles/github.min.css')}\n${dark}`);
};

export default step;
