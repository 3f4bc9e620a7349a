import { createHash } from 'node:crypto';

const hashOf = (script: string): string =>
  `'sha256-${createHash('sha256').update(script).digest('base64')}'`;

/**
 * Names the page's scripts in its content policy, by what they hold: the place of a script wouldn't do,
 * since to a page opened from files any file on the disk is a neighbour. They may load further scripts.
 */
export function sealed(html: string): string {
  const scripts = [...html.matchAll(/<script>(.*?)<\/script>/gs)].map(([, script = '']) => script);
  return html.replace('OUR_SCRIPTS', [...scripts.map(hashOf), "'strict-dynamic'"].join(' '));
}
