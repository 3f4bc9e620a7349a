// @vitest-environment jsdom
import { autorun } from 'mobx';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { timeOf, timeOfLong } from '../../../../scripts/fastest';
import { clearPage, fakePage } from '../../page/page.fake';
import {
  encodeHTML,
  encodeRegx,
  getHighKws,
  highlightMsgHtmlKeyword,
  imgMark2HTML,
  imgMark2Text,
  innerHtml,
  msgTxt2html,
  unkonwnMsg,
} from './index';

// Memo measures age with Date and sweeps with setTimeout, so both have to move together when a
// test advances the time.
beforeEach(() => vi.useFakeTimers({ toFake: ['Date', 'setTimeout'] }));
afterEach(() => {
  // Lets pending sweeps run while the clock is still the fake one. A sweep that never fired would
  // leave its Memo marked as sweeping, and that Memo would schedule no other.
  vi.advanceTimersByTime(10_000);
  vi.useRealTimers();
  clearPage();
});

/**
 * The same character as MENTION_END: without it behind a name, nothing is a mention.
 */
const AT = '\u2004';
const all = () => true;
const link = (href: string, text = href) =>
  `<a href="${href}" class="panel-link-default" target="_blank">${text}</a>`;

test.each([
  ['', '&nbsp;'],
  [undefined, '&nbsp;'],
  ['a b\r\nc\rd', 'a&nbsp;b<br />c<br />d'],
  ['<b>&amp;', '&lt;b&gt;&amp;'],
  [
    'see https://a.example/x?y=1&z, ok',
    `see&nbsp;${link('https://a.example/x?y=1&amp;z,')}&nbsp;ok`,
  ],
  ['id=4&section=2 &#38; &lt;', 'id=4&amp;section=2&nbsp;&#38;&nbsp;&lt;'],
  ['(https://a.example)', `(${link('https://a.example')})`],
  ['<http://a.cn/?a&b>', `&lt;${link('http://a.cn/?a&amp;b')}&gt;`],
  ['<a.cn/b>', `&lt;${link('http://a.cn/b', 'a.cn/b')}&gt;`],
  ['see https://a.example/x)', `see&nbsp;${link('https://a.example/x)')}`],
  ['中文PELLIN://chat中文', `中文${link('PELLIN://chat')}中文`],
  ['http://', 'http://'],
  ['mail me@a.com.cn!', `mail&nbsp;${link('mailto:me@a.com.cn', 'me@a.com.cn')}!`],
  ['a.com/p?q=1(x)', `${link('http://a.com/p?q=1', 'a.com/p?q=1')}(x)`],
  ['在www.a.cn。', `在${link('http://www.a.cn', 'www.a.cn')}。`],
  ['x.asia', link('http://x.asia', 'x.asia')],
  ['a.community', `${link('http://a.com', 'a.com')}munity`],
  ['..a.com..b.cn', `..${link('http://a.com', 'a.com')}..${link('http://b.cn', 'b.cn')}`],
  ['a.com.http://b.cn', `${link('http://a.com', 'a.com')}.${link('http://b.cn')}`],
  ['report.docx v1.2 e.g. node.js', 'report.docx&nbsp;v1.2&nbsp;e.g.&nbsp;node.js'],
  ['[no such emoji] x', '[no such emoji]&nbsp;x'],
  ['``` a b ```', '```&nbsp;a&nbsp;b&nbsp;```'],
  [`a${'\u0301'.repeat(99)} 👍🏽`, `a${'\u0301'.repeat(30)}&nbsp;👍🏽`],
  ['ب'.repeat(250), `${'ب'.repeat(100)}<wbr>${'ب'.repeat(100)}<wbr>${'ب'.repeat(50)}`],
  [`<${'a'.repeat(99)}> ${'中'.repeat(250)}`, `&lt;${'a'.repeat(99)}&gt;&nbsp;${'中'.repeat(250)}`],
])('%j', (text, html) => expect(msgTxt2html(text)).toBe(html));

// The second call differs from the first in its options too, not in its text alone: a remembered
// result with links must not answer it.
test('addresses can stay plain, also when the same text is shown both ways', () => {
  const text = 'a.com b@a.com http://a.com';
  expect(msgTxt2html(text)).toContain('<a ');
  expect(msgTxt2html(text, [], {}, '', undefined, 'mismatchedUrl')).toBe(
    'a.com&nbsp;b@a.com&nbsp;http://a.com',
  );
});

// The person has only `n`, which nameOf takes when `name` is missing. The blank after "hi" is not
// in the text: nameToId adds it because the mention follows a word.
test('a mention shows whom it names, and whether they have read it', () => {
  const people = [{ uid: '7', n: '李四' }];
  const text = `hi@李四${AT}ok`;
  const span = (classes: string, title: string) =>
    `hi&nbsp;<span data-type="at" data-id="7" data-name="李四" class="${classes}" title="${title}">@李四 </span>ok`;
  expect(msgTxt2html(text, people)).toBe(span('msg-info-at', ''));
  expect(msgTxt2html(text, people, {}, '', ['7'])).toBe(span('msg-info-at at-is-read', '已读'));
  // An empty list says that nobody has read the message; no list, as in the first case, says that
  // nothing is known, and then no state is shown.
  expect(msgTxt2html(text, people, {}, '', [])).toBe(span('msg-info-at at-is-unread', '未读'));
  expect(msgTxt2html(text)).toBe(text);
});

// 张伟 gives 7, then 9, then 9 again, since the last person of a name is kept for further mentions.
// "王小明@上海" also ends in the known name 上海, but take() goes on to signs further left and the longer
// name wins, so 8 is still free for the mention of 上海 alone.
test('of several people with one name, each mention means the next', () => {
  const people = [
    { uid: '7', name: '张伟' },
    { uid: '8', name: '上海' },
    { uid: '9', name: '张伟' },
    { uid: '5', name: '王小明@上海' },
  ];
  const box = document.createElement('div');
  const text = ['张伟', '王小明@上海', '张伟', '上海', '张伟']
    .map((name) => `@${name}${AT}`)
    .join('');
  box.innerHTML = msgTxt2html(text, people);
  const ids = [...box.querySelectorAll('[data-id]')].map((span) => span.getAttribute('data-id'));
  expect(ids).toEqual(['7', '5', '9', '8', '9']);
});

test.each(['<b>x</b>', 'A$&B (c)', 'a@b', '"onclick="x'])('%s can be mentioned', (name) => {
  const box = document.createElement('div');
  box.innerHTML = msgTxt2html(`@${name}${AT}`, [{ uid: '7', name }]);
  const span = box.firstElementChild;
  expect(span?.getAttribute('data-name')).toBe(name);
  expect(span?.textContent).toBe(`@${name} `);
  // The five are data-type, data-id, data-name, class and title. A quote in a name that ended its
  // attribute early would add another.
  expect(span?.attributes).toHaveLength(5);
});

/** All attributes that the conversion writes. */
const MADE_HERE = [
  'class',
  'title',
  'href',
  'target',
  'src',
  'alt',
  'data-type',
  'data-id',
  'data-name',
  'data-emoji',
];
const IMG = '<img src=x onerror=alert(1)>';
/**
 * Ends an attribute in either kind of quotes, and the tag around it, before the image begins.
 */
const BREAK_OUT = `"'>${IMG}`;

// Each place takes what somebody else may have sent.
test.each<[string, (evil: string) => string]>([
  ['a text', (evil) => msgTxt2html(evil)],
  ['code', (evil) => msgTxt2html(`\`\`\`${evil}\`\`\``)],
  ['a name', (evil) => msgTxt2html(`@${evil}${AT}`, [{ uid: '7', name: evil }], {}, 'x', [])],
  ['an id', (evil) => msgTxt2html(`@Ann${AT}`, [{ uid: evil, name: 'Ann' }], {}, 'x', [])],
  ['an id alone', (evil) => msgTxt2html(`@${evil}${AT}`, [{ uid: evil }])],
  ['an emoji', (evil) => msgTxt2html(`[${evil}]`, [], { [evil]: { url: evil } })],
  ['an address', (evil) => msgTxt2html(`http://a.cn/${evil} a.cn/?${evil} me@a.cn${evil}`)],
  ['a keyword', (evil) => msgTxt2html(`a ${evil}`, [], {}, evil)],
  ['an illustration', (evil) => imgMark2HTML(msgTxt2html(`[插图 http://a.cn/${evil} ]`), all)],
  [
    'an illustration in a name',
    (evil) =>
      imgMark2HTML(msgTxt2html(`@Ann${AT}`, [{ uid: `[插图 http://${evil}]`, name: 'Ann' }]), all),
  ],
])('%s brings no markup of its own', (_, toHtml) => {
  // Without this setting the row with code would be converted as plain text.
  fakePage({ mainInfo: { codeHighlight: true } });
  // The later variants hold "@" and U+2004, the characters at which mentions are cut, so that the
  // cut falls inside the markup.
  for (const evil of [IMG, BREAK_OUT, `a@${IMG}`, `a${AT}${IMG}`, `a@${BREAK_OUT}${AT}b`]) {
    const page = new DOMParser().parseFromString(toHtml(evil), 'text/html');
    const attributes = [...page.body.querySelectorAll('*')].flatMap((element) =>
      element.getAttributeNames(),
    );
    expect(attributes.filter((name) => !MADE_HERE.includes(name))).toEqual([]);
    // `src` is one of the allowed names, so the image itself is looked for as well.
    expect(page.querySelector('img[src=x]')).toBeNull();
  }
});

test('an emoji mark becomes its picture', () => {
  const emojis = { 微笑: { url: 'a.png?x="&y' } };
  expect(msgTxt2html('[微笑]', [], emojis)).toBe(
    '<img data-emoji="微笑" src="a.png?x=&quot;&amp;y" alt="[微笑]" class="item-emoji" />',
  );
  // Every plain object inherits `constructor`, so a lookup that didn't ask for own keys would find
  // a function here.
  expect(msgTxt2html('[constructor]', [], emojis)).toBe('[constructor]');
});

// The first result has no picture, which shows when it is reused. It is read after 2 seconds and
// again 2 seconds later: each read renews it, so it outlives 3 seconds in all. Only after 3
// seconds without a read do the emojis count.
test('a text is converted again once nobody has read its HTML for three seconds', () => {
  const emojis = { a: { url: 'a.png' } };
  expect(msgTxt2html('[a]')).toBe('[a]');
  vi.advanceTimersByTime(2000);
  expect(msgTxt2html('[a]', [], emojis)).toBe('[a]');
  vi.advanceTimersByTime(2000);
  expect(msgTxt2html('[a]', [], emojis)).toBe('[a]');
  vi.advanceTimersByTime(3000);
  expect(msgTxt2html('[a]', [], emojis)).toContain('<img');
});

test('code shows as code while the user wants that', () => {
  fakePage({ mainInfo: { codeHighlight: true } });
  expect(msgTxt2html('```js\nif (a < b) c()\n```\nend')).toBe(
    '<pre class="code-block"><span class="cb-delimiter sta">```<i>js</i></span>' +
      'if (a &lt; b) c()<span class="cb-delimiter">```</span></pre>end',
  );
  // Nothing lies between the two fences, so they stay text.
  expect(msgTxt2html('``````')).toBe('``````');
  expect(document.head.querySelectorAll('script[src*="highlight"]')).toHaveLength(1);
});

test('keywords are marked in texts, not in markup, and each place once', () => {
  const marked = (text: string) => `<span class="hightlight">${text}</span>`;
  expect(highlightMsgHtmlKeyword('<a class="a">A b</a>', 'a')).toBe(
    `<a class="a">${marked('A')} b</a>`,
  );
  // A blank in a keyword also fits "&nbsp;" and a tab. "y z" would fit too, but its "y" already
  // belongs to the first hit. "span" finds nothing, because the search runs over the HTML that
  // came in, not over the marks being added.
  expect(highlightMsgHtmlKeyword('x&nbsp;y\tz', ['x y', 'span', 'y z'])).toBe(
    `${marked('x&nbsp;y')}\tz`,
  );
  expect(highlightMsgHtmlKeyword(marked('a'), 'a')).toBe(marked('a'));
  // An empty keyword has to be dropped: it would match with no length, `lastIndex` would not move,
  // and the loop would never end.
  expect(highlightMsgHtmlKeyword('1+1', ['', '+'])).toBe(`1${marked('+')}1`);
  expect(highlightMsgHtmlKeyword('a &lt;b&gt; &amp;', ['lt', '<b>', '&'])).toBe(
    `a ${marked('&lt;b&gt;')} ${marked('&amp;')}`,
  );
  expect(highlightMsgHtmlKeyword('<i title="a > a">b</i>', 'a')).toBe('<i title="a > a">b</i>');
  // "nbsp" is found at 5, inside the entity that starts at 4. endAround returns 10, the search
  // goes on from there, and "b" at 10 is marked.
  expect(highlightMsgHtmlKeyword('&lt;&nbsp;b', ['&', 'nbsp', 'b'])).toBe(
    `&lt;&nbsp;${marked('b')}`,
  );
  expect(highlightMsgHtmlKeyword('aaba<br />', ['a', 'b'])).toBe(`${marked('aaba')}<br />`);
  // A mark that is never closed counts only as a tag, so the text behind it is still searched.
  expect(highlightMsgHtmlKeyword('a <span class="hightlight">a', 'a')).toContain(marked('a'));
  expect(msgTxt2html('a.com', [], {}, 'com')).toContain(`a.${marked('com')}</a>`);
});

test('lines break between words, and blanks in a row or at the start of a line stay', () => {
  const html = msgTxt2html(' a b  c http://a.cn d\n e\n  f ');
  // Of two blanks the first stays "&nbsp;" and the second becomes a plain one. A single blank
  // stays "&nbsp;" only at the start of the text or after a line break.
  const { __html } = innerHtml(html.replace(/<\/?a.*?>/g, ''));
  expect(__html).toBe('&nbsp;a b&nbsp; c http://a.cn d<br />&nbsp;e<br />&nbsp; f ');
});

// A browser reads "&reg" as a sign even without a semicolon, so an ampersand left bare would
// change the name.
test('names of files are shown as they are, with whatever follows an “&”', () => {
  const box = document.createElement('p');
  box.innerHTML = innerHtml(highlightMsgHtmlKeyword(encodeHTML('R&reg&D <1>.pdf'), 'D')).__html;
  expect(box.textContent).toBe('R&reg&D <1>.pdf');
});

test('texts full of code have their colours one after the other, and only so many that each has them soon', () => {
  fakePage({ mainInfo: { codeHighlight: true } });
  const highlightAuto = vi.fn((value: string) => ({ value: `<i>${value}</i>` }));
  const getLanguage = () => undefined;
  vi.stubGlobal('hljs', { highlightAuto, getLanguage, listLanguages: () => ['js', 'css'] });
  // `hljs` has to be in place before the load event says that it can be used.
  document.querySelector('script[src*="highlight"]')?.dispatchEvent(new Event('load'));
  vi.runAllTimers();
  highlightAuto.mockClear();

  // The code of each block is different, so no block can be served by the colours of another.
  const blocks = (text: number) =>
    Array.from({ length: 3000 }, (_, at) => `\`\`\`${text}.${at}\`\`\``).join('');
  const drawn: string[] = [];
  // autorun converts a text again when something observable that it read has changed; that is how
  // colours that come later reach `drawn`.
  const ends = Array.from({ length: 20 }, (_, at) =>
    autorun(() => (drawn[at] = msgTxt2html(blocks(at)))),
  );
  const coloured = () => drawn.map((html) => html.split('<i>').length - 1);
  const atOnce = highlightAuto.mock.calls.length;
  expect(atOnce).toBeLessThan(5);
  vi.advanceTimersToNextTimer();
  expect(highlightAuto.mock.calls.length - atOnce).toBeLessThanOrEqual(20);
  vi.runAllTimers();
  expect(Math.min(...coloured())).toBeGreaterThan(15);
  // 400 is 20 blocks for each of the 20 texts, out of 3,000 in each.
  expect(highlightAuto.mock.calls.length).toBeLessThanOrEqual(400);
  expect(drawn[0]?.match(/code-block/g)).toHaveLength(30);
  // Ended before `hljs` is taken away, so that no text is drawn again without it.
  for (const end of ends) end();
  vi.unstubAllGlobals();
});

test('the words that a search has found are marked too', () => {
  const hit = { highlight: { 'content.cn': ['the <hi>plans</hi> and <hi>plan</hi>s'] } };
  // Cut at "</hi>", the text gives "the <hi>plans" and " and <hi>plan"; the "s" behind the last
  // one is dropped. What follows the last ">" of each piece is the word, and "plan" is already
  // there as the keyword.
  expect(getHighKws(hit, 'plan')).toEqual(['plan', 'plans']);
  expect(getHighKws({}, ['a', 'a'])).toEqual(['a']);
});

test('where there is no room for illustrations they are named', () => {
  const mark = '[插图 http://a.cn/1 ]';
  expect(imgMark2Text(`看${mark}和${mark}`)).toBe('看[图片]和[图片]');
});

test('illustrations open the viewer at the clicked picture', () => {
  const { bus } = fakePage();
  const heard = vi.fn();
  bus.on('openPicPreview', heard);
  document.body.innerHTML = imgMark2HTML(
    '[插图 http://a.example/1.png ][插图 http://a.example/2.png"onerror="x]',
    all,
  );
  const [, second] = document.images;
  // Dialogs keep their clicks to themselves.
  second?.addEventListener('click', (event) => event.stopPropagation());
  expect(second?.getAttribute('onerror')).toBeNull();
  // The listener sits on the document in the capture phase, so it runs before the picture's own
  // handler stops the event.
  second?.click();
  expect(heard.mock.calls[0]?.[0]).toMatchObject({
    imgs: [{ fid: 0, originUrl: 'http://a.example/1.png' }, { fid: 1 }],
    defFid: 1,
  });
});

test('a value that is no text is shown as a message of an unknown kind', () => {
  expect(unkonwnMsg(undefined)).toBe('未知消息类型');
  expect(new RegExp(`^${encodeRegx('[a-b] (c)/\\')}$`).test('[a-b] (c)/\\')).toBe(true);
});

// Each piece repeats a beginning that some pattern could try again from every place. Work that
// grew with the square of the length would show at this size.
test.each([
  'a',
  'a ',
  'q.',
  'a@',
  'a@a.',
  'a.com..',
  'a.com/(',
  'a..',
  '.',
  '-',
  '@',
  `@a${AT}`,
  `@${AT}`,
  '[',
  '[a]',
  '`',
  '``` ',
  'http://',
  'http:',
  'http://a&',
  '&nbsp;',
  '<b>',
  '&',
  '\r\n',
  '😀',
  '\ud83d',
  '\u202e',
  '\u0000',
  '中',
  '\u0301',
  '🏽',
  'ب',
  '[插图 http',
])('100,000 letters of %j are converted within 50 ms', (piece) => {
  fakePage({ mainInfo: { codeHighlight: true } });
  // "@@@" is a name made of the sign at which take() looks for names; SIGNS_AT_MOST limits how
  // many it tries for each mention.
  const people = [
    { uid: '1', name: 'a' },
    { uid: '2', name: '@@@' },
  ];
  const hit = (text: string) => ({ highlight: { 'content.cn': [text] } });
  const conversions: ((text: string) => unknown)[] = [
    (text) => msgTxt2html(text, people, {}, undefined, ['1']),
    (text) => imgMark2HTML(text, all),
    (text) => getHighKws(hit(text), 'a'),
  ];
  for (const convert of conversions) expect(timeOfLong(convert, piece)).toBeLessThan(50);

  // `repeat` drops the fraction: a piece of 7 letters is repeated 14,285 times.
  const html = msgTxt2html(piece.repeat(100_000 / piece.length), people);
  // "span" and "&" also occur in the markup and entities of the converted text, so the steps that
  // skip these are timed too.
  const mark = () => highlightMsgHtmlKeyword(html, ['a', ' ', '<', '&', 'span']);
  expect(timeOf(mark)).toBeLessThan(50);
  expect(timeOf(() => innerHtml(html))).toBeLessThan(50);
});
