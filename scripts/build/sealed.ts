import { createHash } from 'node:crypto';

const hashOf = (text: string): string =>
  `'sha256-${createHash('sha256').update(text).digest('base64')}'`;

/**
 * Allows the page's scripts in its content policy by their hashes. Their addresses wouldn't do: for
 * a page opened from disk, every file on the disk has the same origin. The scripts may load others.
 * Styles within the page are allowed in the same way.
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
