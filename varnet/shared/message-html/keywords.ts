import { castArray, uniq } from 'lodash-es';
import { list, record, text } from '../read';
import { encodeRegx } from './escape';

/** Two signs that no text contains stand for the marks until the HTML is written. */
const START = '\ufdd0';
const END = '\ufdd1';
const withoutSigns = (value: string): string => value.replace(/[\ufdd0\ufdd1]/g, '');

const MARK_CLASS = 'hightlight';

function markText(node: Text, patterns: RegExp[]): void {
  for (const pattern of patterns) {
    node.data = node.data.replace(pattern, (found) =>
      found.startsWith(START) ? found : START + found + END,
    );
  }
}

function markAll(parent: Node, patterns: RegExp[]): void {
  for (const node of parent.childNodes) {
    if (node instanceof Text) markText(node, patterns);
    else if (!(node instanceof Element && node.getAttribute('class') === MARK_CLASS)) {
      markAll(node, patterns);
    }
  }
}

/** Marks the keywords in the texts of an HTML fragment, never in its markup. */
export function highlightMsgHtmlKeyword(html: string, keywords?: string | string[]): string {
  const words = uniq(castArray(keywords ?? []))
    .map(withoutSigns)
    .filter(Boolean);
  if (words.length === 0) return html;
  const patterns = words.map((word) => {
    const literal = encodeRegx(word).replaceAll(' ', '\\s');
    return new RegExp(`${START}[^${END}]*${END}|${literal}`, 'gi');
  });
  // The content of a template is inert: it loads nothing and runs nothing.
  const template = document.createElement('template');
  template.innerHTML = withoutSigns(html);
  markAll(template.content, patterns);
  return template.innerHTML
    .replaceAll(START, `<span class="${MARK_CLASS}">`)
    .replaceAll(END, '</span>');
}

const HIT_FIELDS = [
  'member.name',
  'content.cn',
  'content.en',
  'description.cn',
  'description.en',
  'worktag.cn',
  'worktag.en',
  'sender_name',
];

/** The searched keywords and the words that the server found for them. */
export function getHighKws(hit: unknown, keywords: string | string[]): string[] {
  const highlight = record(record(hit).highlight);
  const found = HIT_FIELDS.map((field) => text(list(highlight[field])[0]) ?? '').join('');
  const pieces = found.split('</hi>').slice(0, -1);
  const words = pieces.map((piece) =>
    piece.slice(1 + Math.max(piece.lastIndexOf('<'), piece.lastIndexOf('>'))),
  );
  return uniq([...castArray(keywords), ...words.filter(Boolean)]);
}
