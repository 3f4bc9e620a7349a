import { local } from '../../page/storage';

const TOP_LEVEL =
  'ai art asia as at auto beer bio biz black blue center char citic city cloud club company cool com co ' +
  'cc cn design de edu email fans fashion fit fund fun fr gold guru group gov host hk hr hu info icu ink ' +
  'int id ie im io it jp kim life link live love luxe law ltd li mobi ma me mo my name net ni nl online ' +
  'organic org pink plus press pet pro pub red ren run ru social space store shop show site sohu sb so su ' +
  'team tech today top tk tv tw uk us video vip website world wang wiki work xin xyz yoga ye yu zone';
const CHINESE_TOP_LEVEL =
  '中文网 我爱你 中国 企业 信息 公司 公益 商城 商店 商标 在线 娱乐 手机 政务 游戏 网址 网店 网络 购物 集团';

const withChinese = Boolean(local.get('urlCnChars'));
const chinese = withChinese ? '\\u4e00-\\u9fa5【】' : '';

// The text is escaped: "&lt;" and "&gt;" are angle brackets, which no address holds.
const urlSign = (more = '') => `(?:[-a-z\\d+@#/%?=~_|!:,.*;$${more}${chinese}]|&(?![lg]t;))`;
const LINK_REST = new RegExp(`${urlSign('()[\\]')}+`, 'iy');
const DOMAIN_PATH = new RegExp(`[/?#]${urlSign()}*`, 'iy');
const domains = (withChinese ? `${TOP_LEVEL} ${CHINESE_TOP_LEVEL}` : TOP_LEVEL).split(' ');
// The first that fits is taken, so ".com" is also found at the start of a longer word.
const DOMAIN_END = new RegExp(domains.join('|'), 'iy');
const SCHEME_AT_END = /(?:https?|zelvox|pellin)$/i;

/** Where a sticky pattern that starts at `at` ends, or -1. */
function endOf(pattern: RegExp, text: string, at: number): number {
  pattern.lastIndex = at;
  return pattern.test(text) ? pattern.lastIndex : -1;
}

/**
 * Where the domain ends whose labels lie between `start` and `end`, or -1: after the last dot that a
 * top-level domain follows. Reads each letter once, however many dots there are.
 */
function domainEnd(text: string, start: number, end: number): number {
  const labels = text.slice(start, end);
  for (let dot = labels.lastIndexOf('.'); dot > 0; dot = labels.lastIndexOf('.', dot - 1)) {
    const found = endOf(DOMAIN_END, text, start + dot + 1);
    if (found >= 0) return found;
  }
  return -1;
}

/** Labels without a gap, which two dots in a row would be. */
const LABELS = /[\w-]+(?:\.[\w-]+)*\.?/y;

function mailEnd(text: string, at: number): number {
  const end = endOf(LABELS, text, at + 1);
  return end < 0 ? -1 : domainEnd(text, at + 1, end);
}

function linkAt(text: string, start: number, end: number): FoundLink | undefined {
  if (!text.startsWith('://', end)) return undefined;
  const scheme = SCHEME_AT_END.exec(text.slice(start, end))?.[0];
  const rest = scheme ? endOf(LINK_REST, text, end + 3) : -1;
  return scheme && rest >= 0 ? { kind: 'link', start: end - scheme.length, end: rest } : undefined;
}

export interface FoundLink {
  kind: 'link' | 'mail' | 'domain';
  start: number;
  end: number;
}

/**
 * The addresses that start inside a run of letters, digits, "_", "-" and ".". What comes first in the
 * text wins; at one place an e-mail address goes before a domain.
 */
export function findLinks(text: string, start: number, end: number): FoundLink[] {
  const mail = text[end] === '@' ? mailEnd(text, end) : -1;
  if (mail >= 0) return [{ kind: 'mail', start, end: mail }];

  const found: FoundLink[] = [];
  let at = start;
  while (at < end) {
    const stop = endOf(LABELS, text, at);
    const domain = stop < 0 ? -1 : domainEnd(text, at, stop);
    if (domain >= 0) {
      const last = Math.max(domain, endOf(DOMAIN_PATH, text, domain));
      found.push({ kind: 'domain', start: at, end: last });
      at = last;
    } else at = Math.max(stop, at + 1);
  }
  const link = at === end ? linkAt(text, found.at(-1)?.end ?? start, end) : undefined;
  return link ? [...found, link] : found;
}
