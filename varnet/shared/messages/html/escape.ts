import { getText } from '../../lang';
import { table, text } from '../../values/read';

const BLANK = '&nbsp;';
const LINE_BREAK = '<br />';

/** What stands for a character in the HTML of a message. */
export const htmlFilterKeys = table({
  '>': '&gt;',
  '<': '&lt;',
  ' ': BLANK,
  '\n': LINE_BREAK,
});

const ATTRIBUTE_KEYS = table({ '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' });
const ENTITIES = table({ '&gt;': '>', '&lt;': '<', '&amp;': '&' });

/** Only angle brackets change: a text may hold references such as "&nbsp;" that are meant. */
export const encodeHTML = (value?: unknown): string =>
  (text(value) ?? '').replace(/[<>]/g, (sign) => htmlFilterKeys[sign] ?? sign);

/** Browsers also know references without a ";", and would show "&section" as "§ion". */
export const encodeAmpersands = (html: string): string => html.replace(/&(?!#?\w+;)/g, '&amp;');

export const encodeBlanks = (value: string): string =>
  value.replaceAll(' ', BLANK).replaceAll('\n', LINE_BREAK);

export const decodeHTML = (html = ''): string =>
  html.replace(/&(?:gt|lt|amp);/g, (entity) => ENTITIES[entity] ?? entity);

/** What was written, as a message of text alone has it: the other way round than `decodeHTML`. */
export const escapeText = (value: string): string =>
  value.replace(/[&<>]/g, (sign) => ATTRIBUTE_KEYS[sign] ?? sign);

export const encodeAttribute = (value: string): string =>
  value.replace(/[&<>"]/g, (sign) => ATTRIBUTE_KEYS[sign] ?? sign);

/** What is shown for a message without a readable text. */
export function unkonwnMsg(value: unknown): string {
  if (typeof value !== 'string') return getText('messagePage.body.messageNull', '未知消息类型');
  return value || ' ';
}

/** The text as a pattern that matches it literally. */
export const encodeRegx = (text: string): string => text.replace(/[-/\\^$*+?.()|[\]{}]/g, '\\$&');
