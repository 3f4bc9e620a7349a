import { createHash } from 'node:crypto';

const hashOf = (text: string): string =>
  `'sha256-${createHash('sha256').update(text).digest('base64')}'`;

/**
 * Names the page's scripts in its content policy, by what they hold: the place of a script wouldn't do,
 * since to a page opened from files any file on the disk is a neighbour. They may load further scripts.
 * So it does the styles of a page that holds its own.
 */
export function sealed(html: string): string {
  const hashes = (tag: string) => {
    const elements = html.matchAll(new RegExp(`<${tag}>(.*?)</${tag}>`, 'gs'));
    return [...elements].map(([, text = '']) => hashOf(text));
  };
  return html
    .replace('OUR_SCRIPTS', [...hashes('script'), "'strict-dynamic'"].join(' '))
    .replace('OUR_STYLES', hashes('style').join(' '));
}
