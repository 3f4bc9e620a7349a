/*
 * Types, pastes, drags and composes in the message editor of a real browser and compares the text
 * that comes out. Many cases are rows of a table: their steps are functions that act when called,
 * and one test body runs them in turn, types "|" at the caret and reads the text with written().
 * The tests after it cover drafts, refusals, mentions, stickers, quick replies and notices. The
 * editor is emptied before each test, but server, login and sent messages carry over, and the
 * crash test replaces `page` and `devtools`, which the helpers therefore read anew on each use.
 */
import type { Browser, CDPSession, Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type RunningServer, startServer } from '../../server/index';
import { logIn } from '../tools/login-screen';
import { rowOf } from '../tools/opened';
import { openWriters } from '../tools/two-people';

const GROUP = '桌面端项目组';
const COLLEAGUE = '李四';

let server: RunningServer;
let browser: Browser;
let page: Page;
let devtools: CDPSession;

const row = (name: string) => rowOf(page, name);
const editor = () => page.getByRole('textbox', { name: '消息输入框' });

beforeAll(async () => {
  server = await startServer();
  const started = await openWriters(server, ['zhangsan']);
  browser = started.browser;
  const [writer] = started.writers;
  if (!writer) throw new Error('Nobody has logged in');
  page = writer.page;
  // The paste step writes to the clipboard from inside the page, which needs these rights.
  await writer.context.grantPermissions(['clipboard-read', 'clipboard-write']);
  devtools = await writer.context.newCDPSession(page);
  await row(GROUP).click();
  // The box must also be editable, not just present, or the first keys would be lost.
  await editor().and(page.locator('[contenteditable]')).waitFor();
});

afterAll(async () => {
  await browser.close();
  await server.close();
});

/** The message as text. A mention's end, which nobody sees, is a "~" here. */
const written = () =>
  page.evaluate(() => window._msgInputCom?.richValue.txt.replaceAll('\u2004', '~'));

/**
 * A step is made while the table is being built, when there is no page yet, so it must not touch
 * the page before it is called.
 */
type Step = () => Promise<unknown>;

const type =
  (text: string): Step =>
  () =>
    page.keyboard.type(text);

/**
 * The keys are pressed one after the other; a name such as `Control+z` is one press with the
 * modifier held.
 */
const press =
  (...keys: string[]): Step =>
  async () => {
    for (const key of keys) await page.keyboard.press(key);
  };

/** So many letters from the start of the line. */
const select = (letters: number): Step =>
  press('Home', ...Array.from({ length: letters }, () => 'Shift+ArrowRight'));

/** Inserts text from elsewhere, such as an emoji of the panel, a quick reply or a draft. */
const insert =
  (val: string, ...names: string[]): Step =>
  () =>
    page.evaluate(
      ([text = '', ...people]) => {
        const at = people.map((name) => ({ uid: name, name }));
        window._msgInputCom?.insertRichValue({ msgs: [{ key: 'txt', val: text }], at });
      },
      [val, ...names],
    );

const mention =
  (name: string): Step =>
  () =>
    page.evaluate((value) => window._msgInputCom?.insertAt({ uid: value, name: value }), name);

/** What an input method does: letters that turn into characters, and a key that confirms them. */
const compose =
  (letters: string, characters: string, confirm = 'Space'): Step =>
  async () => {
    // 229 is the key code that browsers report while an input method handles the key. It lets the
    // editor tell an Enter that confirms characters from an Enter that sends the message.
    const key = (code: string) =>
      devtools.send('Input.dispatchKeyEvent', {
        type: 'rawKeyDown',
        windowsVirtualKeyCode: 229,
        key: code,
        code,
      });
    // Each round replaces the composition with one letter more and puts the caret behind it: for
    // `ni`, first `n`, then `ni`.
    for (let end = 1; end <= letters.length; end += 1) {
      await key('Process');
      const text = letters.slice(0, end);
      const caret = { selectionStart: end, selectionEnd: end };
      await devtools.send('Input.imeSetComposition', { text, ...caret });
    }
    // The confirming key comes before the text, as with a real input method, and insertText then
    // ends the composition by putting the characters in place of the letters.
    await key(confirm);
    await devtools.send('Input.insertText', { text: characters });
  };

const paste =
  (data: Record<string, string>): Step =>
  async () => {
    // All formats go into one clipboard item, so the paste offers them together and the editor has
    // to choose among them.
    await page.evaluate(async (formats) => {
      const blobs = Object.entries(formats).map(([name, text]) => [
        name,
        new Blob([text], { type: name }),
      ]);
      await navigator.clipboard.write([new ClipboardItem(Object.fromEntries(blobs))]);
    }, data);
    // A real key press, so that the browser's own paste event reaches the page, wherever the focus
    // is.
    await page.keyboard.press('Control+v');
  };

/** From the middle of one word to the end of another. */
const drag =
  (from: string, to: string): Step =>
  async () => {
    // Finds the first text node that contains the word and returns a point on it: `part` is the
    // share of its width, 0.5 for the middle and 1 for the end, at half its height. The word has
    // to lie within a single text node, or the search ends in the error below.
    const placeOf = (word: string, part: number) =>
      editor().evaluate(
        (area, [wanted, share]) => {
          const texts = document.createTreeWalker(area, NodeFilter.SHOW_TEXT);
          for (let node = texts.nextNode(); node; node = texts.nextNode()) {
            const at = node.textContent?.indexOf(wanted) ?? -1;
            if (at < 0) continue;
            const range = document.createRange();
            range.setStart(node, at);
            range.setEnd(node, at + wanted.length);
            const { left, top, width, height } = range.getBoundingClientRect();
            return [left + width * share, top + height / 2] as const;
          }
          throw new Error(`"${wanted}" isn't there`);
        },
        [word, part] as const,
      );
    // Both points are measured before the button goes down, while the text still stands where it
    // was.
    const [start, end] = [await placeOf(from, 0.5), await placeOf(to, 1)];
    await page.mouse.move(...start);
    await page.mouse.down();
    // Browsers start dragging only after the pointer has moved a little with the button held, so a
    // short way comes before the long one. The press has to hit selected text; elsewhere it would
    // begin a new selection.
    await page.mouse.move(start[0] + 9, start[1], { steps: 3 });
    await page.mouse.move(...end, { steps: 3 });
    await page.mouse.up();
  };

/**
 * Breaks the line, since Enter alone sends the message.
 */
const LINE = 'Shift+Enter';

/** What somebody does, and the text that comes out. "|" is typed last, and shows where the caret was. */
const SEQUENCES: [what: string, steps: Step[], text: string][] = [
  // Keys
  ['letters go where the caret is', [type('ac'), press('ArrowLeft'), type('b')], 'ab|c'],
  ['blanks stay as they are', [type('a   b\t')], 'a   b\t|'],
  ['an empty line is a line', [type('a'), press(LINE, LINE), type('b')], 'a\n\nb|'],
  ['a line break in a word', [type('ab'), press('ArrowLeft', LINE)], 'a\n|b'],
  [
    'Home and End belong to the line',
    [type('ab'), press(LINE), type('cd'), press('Home')],
    'ab\n|cd',
  ],
  ['up a line', [type('ab'), press(LINE), type('cd'), press('ArrowUp')], 'ab|\ncd'],
  [
    'a word is selected and replaced',
    [type('one two'), press('Control+Shift+ArrowLeft'), type('2')],
    'one 2|',
  ],
  ['a word is deleted', [type('one two'), press('Control+Backspace')], 'one |'],
  ['all is replaced', [type('a'), press(LINE), type('b'), press('Control+a'), type('c')], 'c|'],
  ['bold is nothing here', [type('ab'), press('Control+a', 'Control+b', 'End')], 'ab|'],

  // Undo and redo
  ['words come back one by one', [type('one two three'), press('Control+z', 'Control+z')], 'one |'],
  ['and are done again', [type('one two'), press('Control+z', 'Control+z', 'Control+y')], 'one |'],
  ['also by the other keys', [type('one two'), press('Control+z', 'Control+Shift+z')], 'one two|'],
  [
    'the caret returns to the change',
    [type('ab'), press('Home'), type('x'), press('End', 'Control+z')],
    '|ab',
  ],
  [
    'typing ends what could be done again',
    [type('a b'), press('Control+z'), type('c'), press('Control+y')],
    'a c|',
  ],
  [
    'a deletion is undone',
    [type('one two'), press('Control+a', 'Delete', 'Control+z', 'End')],
    'one two|',
  ],

  // Input methods
  ['characters in place of letters', [type('a'), compose('nihao', '你好'), type('b')], 'a你好b|'],
  ['Enter confirms, and sends nothing', [compose('ok', 'ok', 'Enter'), type('!')], 'ok!|'],
  ['at the start of a line', [type('a'), press(LINE), compose('ni', '你')], 'a\n你|'],
  ['in front of a mention', [mention('李四'), press('Home'), compose('ni', '你')], '你|@李四~ '],
  ['each choice is a step', [compose('ni', '你'), compose('hao', '好'), press('Control+z')], '你|'],

  // Mentions and emoji
  ['a mention is one letter', [type('a'), mention('李四'), press('Backspace', 'Backspace')], 'a|'],
  [
    'two in a row',
    [mention('李四'), press('Backspace'), mention('王五'), press('ArrowLeft', 'ArrowLeft')],
    '@李四~|@王五~ ',
  ],
  [
    'the first of two is deleted from between',
    [
      mention('李四'),
      press('Backspace'),
      mention('王五'),
      press('ArrowLeft', 'ArrowLeft', 'Backspace'),
    ],
    '|@王五~ ',
  ],
  [
    'the second too',
    [
      mention('李四'),
      press('Backspace'),
      mention('王五'),
      press('ArrowLeft', 'ArrowLeft', 'Delete'),
    ],
    '@李四~| ',
  ],
  [
    'both are selected by two keys',
    [
      mention('李四'),
      press('Backspace'),
      mention('王五'),
      press('Backspace', 'Shift+ArrowLeft', 'Shift+ArrowLeft', 'Delete'),
    ],
    '|',
  ],
  [
    'a line break before a mention',
    [type('a'), press(LINE), mention('李四'), press('Home', 'Backspace')],
    'a|@李四~ ',
  ],
  [
    'a deleted mention comes back',
    [mention('李四'), press('Backspace', 'Backspace', 'Control+z')],
    '@李四~ |',
  ],
  ['emoji stand in the text', [insert('a[微笑]b'), press('ArrowLeft', 'ArrowLeft')], 'a|[微笑]b'],
  ['the caret stands behind all', [insert('@李四\u2004 a[微笑]', '李四')], '@李四~ a[微笑]|'],
  ['and go like letters', [insert('a[微笑]b'), press('ArrowLeft', 'Backspace')], 'a|b'],
  ['other brackets are text', [insert('[constructor] [x]')], '[constructor] [x]|'],

  // Clipboard
  [
    'what is copied is pasted',
    [insert('a [微笑]\n'), mention('李四'), press('Control+a', 'Control+c', 'End', 'Control+v')],
    'a [微笑]\n@李四~ a [微笑]\n@李四~ |',
  ],
  ['lines of any system', [paste({ 'text/plain': 'a\r\nb\rc' })], 'a\nb\nc|'],
  [
    'also while the messages have the focus',
    [() => page.getByRole('log', { name: '消息' }).focus(), paste({ 'text/plain': 'a' })],
    'a|',
  ],
  [
    'from a spreadsheet',
    [
      paste({
        'text/plain': 'a\tb\r\n1\t2',
        'text/html': '<table><tr><td>a<td>b<tr><td>1<td>2</table>',
      }),
    ],
    'a\tb\n1\t2|',
  ],
  [
    'from a word processor',
    [
      paste({
        'text/plain': 'Title\n“one”  two',
        'text/html':
          '<style>p { color: red }</style><p style="font: 40px serif"><b>Title</b></p><p>“one”&nbsp; two<o:p></o:p></p>',
      }),
    ],
    'Title\n“one”  two|',
  ],
  [
    'from a page, without its text',
    [
      paste({
        'text/html':
          '<p>a <b>b</b></p><ul><li>c<li>d</ul><img src="x" onerror="document.title=1"><script>document.title=2</script>',
      }),
    ],
    'a b\n\nc\nd|',
  ],
  [
    'a mention of another conversation is text',
    [
      paste({
        'text/html':
          'a<span class="item-at" data-uid="5" data-name="x" data-sid="1">@x\u2004</span>',
      }),
    ],
    'a@x~|',
  ],

  // Mouse
  ['a word is moved', [insert('one two three'), select(3), drag('one', 'two')], ' twoone| three'],
  [
    'an emoji moves with it',
    [insert('ab[微笑] two'), select(3), drag('ab', 'two')],
    ' twoab[微笑]|',
  ],
  [
    'and back',
    [insert('one two'), select(3), drag('one', 'two'), press('Control+z', 'End')],
    'one two|',
  ],
];

beforeEach(async () => {
  // Text from the test before would otherwise stand in front of what this one types.
  await page.evaluate(() => window._msgInputCom?.empty());
  await editor().focus();
});

// For example, `ac`, ArrowLeft and `b` give `abc` with the caret before the `c`, so the "|" makes
// it `ab|c`. With a mention after `a`, the first Backspace takes its blank and the second the
// mention, which leaves `a|`. The "|" replaces whatever is selected, so the cases that end in a
// selection press End first.
test.each(SEQUENCES)('%s', async (_what, steps, text) => {
  for (const step of steps) await step();
  await page.keyboard.type('|');
  await expect.poll(written).toBe(text);
  // The pasted HTML in the table holds a script and an error handler that would set the title to a
  // single digit. Any other title shows that neither has run.
  expect(await page.title()).not.toMatch(/^\d$/);
});

/** Whether the draft is in the database, where it outlives a crash of the page. */
const isKept = (text: string): Promise<boolean> =>
  page.evaluate(
    (part) =>
      new Promise<boolean>((resolve, reject) => {
        // Reads the database directly instead of asking the page's own code, which might answer
        // from memory.
        const opening = indexedDB.open('Pellin_IM');
        opening.onerror = () => reject(opening.error);
        opening.onsuccess = () => {
          const drafts = opening.result
            .transaction('any_store')
            .objectStore('any_store')
            .getAll(IDBKeyRange.bound('drafts_', 'drafts_~'));
          // The key range takes in the keys that begin with `drafts_`, as "~" sorts behind all
          // ASCII letters and digits. The records are searched as JSON, so the text may be
          // anywhere in them.
          drafts.onsuccess = () => {
            // A connection left open could hold up a later upgrade or deletion of the database.
            opening.result.close();
            resolve(JSON.stringify(drafts.result).includes(part));
          };
        };
      }),
    text,
  );

test('a draft outlives the way to others in the middle of a word, a reload and a crash', async () => {
  await page.keyboard.type('half a wo');
  // Leaves in the middle of a word, without a pause in which the draft could have been saved.
  await row(COLLEAGUE).click();
  await expect.poll(() => row(GROUP).textContent()).toContain('half a wo');
  // The other conversation must not take over the text.
  await expect.poll(written).toBe('');
  await row(GROUP).click();
  await expect.poll(written).toBe('half a wo');

  await page.keyboard.type('rd');
  // The reload follows the last key at once, so leaving the page has to save what is still
  // unsaved.
  await page.reload();
  await expect.poll(written).toBe('half a word');

  await page.keyboard.type(' or two');
  // A crash gives the page no chance to save anything, so the test waits until the text has
  // reached the database.
  await expect.poll(() => isKept('word or two')).toBe(true);
  const context = page.context();
  const crashed = page.waitForEvent('crash');
  // The page dies from this command, so its answer is not awaited and a rejection is swallowed.
  // The wait for the crash was set up before.
  devtools.send('Page.crash').catch(() => {});
  await crashed;
  // A new page in the same context sees the same stored data, which is where the draft has to come
  // from. `page` and `devtools` are replaced here for the tests that follow as well.
  page = await context.newPage();
  devtools = await context.newCDPSession(page);
  await page.goto(server.address);
  await logIn(page);
  await row(GROUP).click();
  await expect.poll(written).toBe('half a word or two');
});

test('a long draft goes on where it was left, in view', async () => {
  // Thirty-one lines, to be more than the editor shows at once, so that it has to scroll to the
  // caret.
  const text = `${'line\n'.repeat(30)}end`;
  await insert(text)();
  await row(COLLEAGUE).click();
  // Seeing the empty editor proves that the conversation has changed; otherwise the next poll
  // could be satisfied by the text that had never left.
  await expect.poll(written).toBe('');
  await row(GROUP).click();
  await expect.poll(written).toBe(text);
  const isCaretSeen = () =>
    editor().evaluate((area) => {
      // The caret is in view when its lower edge is not below that of the editor. As long as there
      // is no position the answer is false, and the poll goes on.
      const caret = window._msgInputCom?.getRangePosition();
      return Boolean(caret && caret.bottom <= area.getBoundingClientRect().bottom);
    });
  await expect.poll(isCaretSeen).toBe(true);
});

test('what is refused stays in the editor', async () => {
  const submit = () => page.keyboard.press('Enter');
  const told = (text: string) => page.getByText(text).waitFor();
  // Blanks and line breaks alone don't make a message, but they must stay exactly as typed.
  await insert(' \n ')();
  await submit();
  await told('不能发送空消息');
  expect(await written()).toBe(' \n ');

  await page.evaluate(() => {
    // Switched off so that the long text meets the limit and its notice.
    globalThis.__zxMainStore__?.action.mainInfo.setLongTxtMsg2file(false);
    window._msgInputCom?.empty();
  });
  // The limit is 5000, so 5001 is one too many, as the notice says. The Backspace below brings it
  // to exactly 5000, which is accepted and empties the editor.
  await insert('字'.repeat(5001))();
  await submit();
  await told('当前输入5001字，超出1字');
  expect(await written()).toHaveLength(5001);
  // One letter less is a message.
  await page.keyboard.press('Backspace');
  await submit();
  await expect.poll(written).toBe('');
});

test('a notice that a press on "send" opens has the keys, and gives them back', async () => {
  await page.keyboard.type('内部底价');
  await page.getByRole('button', { name: '发送', exact: true }).click();
  const notice = page.getByRole('dialog', { name: '提示' });
  await notice.getByText('您的消息包含敏感词').waitFor();
  // These keys are typed while the notice is open, so nothing of them may reach the editor behind
  // it.
  await page.keyboard.type('beneath it');
  expect(await written()).toBe('');
  await notice.getByRole('button', { name: '我知道了' }).click();
  await notice.waitFor({ state: 'detached' });
  // Exactly one letter has to appear: the editor has the keys again, and nothing typed beneath the
  // notice turns up late.
  await page.keyboard.type('b');
  await expect.poll(written).toBe('b');
});

test('members are mentioned as their names read, one or several', async () => {
  const members = page.locator('.at-menu-item');
  // The letters are the initials of the name as it is read aloud. The mention replaces them
  // together with the "@".
  await page.keyboard.type('hi @wxm');
  await members.getByText('王小明').waitFor();
  await page.keyboard.press('Enter');
  expect(await written()).toBe('hi @王小明~ ');

  // Enter also works before the menu has opened.
  await page.keyboard.type('@fx');
  await page.keyboard.press('Enter');
  expect(await written()).toBe('hi @王小明~ @冯雪~ ');

  await page.keyboard.type('@');
  await page.getByRole('button', { name: '多选' }).click();
  // This member is clicked twice, which ticks and unticks the entry, so only the one clicked in
  // between is mentioned.
  await members.getByText(COLLEAGUE, { exact: true }).click();
  await members.getByText('Priya Nair').click();
  await members.getByText(COLLEAGUE, { exact: true }).click();
  await page.getByRole('button', { name: '完成' }).click();
  expect(await written()).toBe('hi @王小明~ @冯雪~ @Priya Nair~ ');
  const names = () =>
    page.evaluate(() => window._msgInputCom?.richValue.at.map(({ name }) => name));
  // The people are listed separately from the text, in the order in which they stand in it.
  expect(await names()).toEqual(['王小明', '冯雪', 'Priya Nair']);
});

test('a mouse that rests where the menu of members opens chooses nobody', async () => {
  const box = await editor().boundingBox();
  // Rests the pointer above the editor, where the menu is going to open beneath it. An entry that
  // appears under a still pointer must not become the active one.
  await page.mouse.move((box?.x ?? 0) + 40, (box?.y ?? 0) - 100);
  await page.keyboard.type('@');
  const active = page.locator('.at-menu-item.active');
  await active.getByText('李四').waitFor();
  // One step down from the first entry leads to the second, which shows that the keys count from
  // there and not from the pointer.
  await page.keyboard.press('ArrowDown');
  await active.getByText('张三').waitFor();
  await page.keyboard.press('Enter');
  expect(await written()).toBe('@张三~ ');
});

test('the panel puts emoji into the text, sends stickers, and keeps those that the user likes', async () => {
  const panel = page.locator('.panel-emo-box');
  // The panel closes after a choice, so it is opened anew for each one; the tabs are told apart by
  // position, 0 for emoji and 1 for the user's own stickers.
  const open = async (tab: number) => {
    await page.locator('.footer-tools').getByTitle('表情').click();
    await panel.getByRole('tab').nth(tab).click();
  };
  await page.keyboard.type('a');
  await open(0);
  await panel.getByTitle('微笑', { exact: true }).click();
  // Typed without a click into the editor: the focus and the caret have to be back behind the
  // emoji by themselves.
  await page.keyboard.type('b');
  expect(await written()).toBe('a[微笑]b');

  await open(1);
  await panel.getByText('暂无自定义表情').waitFor();
  await page.evaluate(async () => {
    const { state, action } = globalThis.__zxImStore__ ?? {};
    // Takes a sticker from a set that isn't the user's own and adds it through the store, so that
    // the empty tab gets exactly one.
    const [sticker] = state?.emo.gifStickers.find(({ type }) => type !== 'custom')?.emojis ?? [];
    if (sticker) await action?.emo.addFavoriteEmoji(sticker);
  });
  // The grids of other tabs may be in the page too, hence the restriction to what is visible.
  const sticker = panel.locator('.sticker-grid:visible button');
  await sticker.click({ button: 'right' });
  await page.getByText('设置', { exact: true }).last().click();
  // An empty width is accepted, and the sticker is then sent with a width of 120, as the selector
  // below expects.
  await page.getByLabel('宽度').fill('');
  await page.getByRole('button', { name: '确定' }).click();
  await page.getByText('设置表情成功').waitFor();

  await open(1);
  await sticker.click();
  const sent = page.locator('.im-content-list-item').last().locator('img[data-width="120"]');
  await sent.waitFor();
  // A sticker is a message of its own and leaves the unfinished text alone.
  expect(await written()).toBe('a[微笑]b');
  await page.locator('.footer-tools').getByTitle('表情').click();
  await page.keyboard.press('Escape');
  expect(await panel.isVisible()).toBe(false);
});

test('a quick reply is written once, moves to another group, and goes into the text by a click', async () => {
  // Buttons of the same name can be in the page several times when one dialog opens above another;
  // the last one is taken.
  const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
  const entry = page.locator('.reply-list li', { hasText: 'Back at two.' });
  const reply = entry.locator('.reply-words');
  const done = (text: string) => page.getByText(text, { exact: true }).waitFor();
  await page.getByTitle('快捷回复', { exact: true }).click();
  await button('添加快捷回复').click();
  await page.keyboard.type('Back at two.');
  await button('确定').click();
  await done('添加快捷回复成功');

  // The pointer has to be on the entry before its button for editing is used.
  await reply.hover();
  await entry.getByTitle('编辑').click();
  await page.locator('.to-class button').click();
  await page.locator('.right-menus-item', { hasText: '添加分组' }).click();
  await page.keyboard.type('away');
  await page.keyboard.press('Enter');
  await done('添加分组成功');
  // Adding a group doesn't choose it, so the menu is opened a second time for that.
  await page.locator('.to-class button').click();
  await page.locator('.right-menus-item', { hasText: 'away' }).click();
  await button('确定').click();
  await done('编辑快捷回复成功');
  // The reply leaves the group that is shown, so it was moved and not copied.
  await reply.waitFor({ state: 'detached' });

  await page.getByRole('tab', { name: 'away' }).click();
  await reply.click();
  expect(await written()).toBe('Back at two.');

  // It goes where the caret was, also when the user has selected something else since.
  await page.keyboard.type(' Sorry! ');
  await page
    .locator('.im-content-head')
    .evaluate((head) => getSelection()?.selectAllChildren(head));
  await page.getByTitle('快捷回复', { exact: true }).click();
  await page.getByRole('tab', { name: 'away' }).click();
  await reply.click();
  await expect.poll(written).toBe('Back at two. Sorry! Back at two.');
  await page.evaluate(() => window._msgInputCom?.empty());
  // Gives the draft a known text again before the conversation changes.
  await insert('Back at two.')();

  // While the dialog is open, another conversation opens below it.
  await page.getByTitle('快捷回复', { exact: true }).click();
  await page.getByRole('tab', { name: 'away' }).click();
  const colleague = [...server.world.users.values()].find(({ name }) => name === COLLEAGUE)?.uid;
  // The store is used because the open dialog lies over the list.
  await page.evaluate(
    (id) => void globalThis.__zxImStore__?.action.session.setCurrent(id ?? null),
    colleague,
  );
  // For a conversation with one person the id is that person's uid. The click has to wait until
  // the editor belongs to that conversation.
  await expect.poll(() => page.evaluate(() => window._msgInputCom?.sessionId)).toBe(colleague);
  await reply.click();
  // The reply belongs to the conversation in which the dialog was opened. The editor now on the
  // screen stays empty, and the group's draft has the text twice when it is opened again.
  expect(await written()).toBe('');
  await row(GROUP).click();
  await expect.poll(written).toBe('Back at two.Back at two.');
});

test('a strong notice goes to the members that were ticked', async () => {
  const ok = page.getByRole('button', { name: '确定', exact: true });
  await page.getByTitle('强通知', { exact: true }).click();
  expect(await ok.isDisabled()).toBe(true);
  await page.getByPlaceholder('按名字搜索').fill('wxm');
  await page.locator('.call-users').getByText('王小明').click();
  // Clearing the search brings back the other members, and the tick made under the search must
  // survive it: one receiver is still counted.
  await page.getByPlaceholder('按名字搜索').fill('');
  await page.getByText('通知接收人(1人)').waitFor();
  const content = page.getByPlaceholder('请输入通知内容');
  // Sixty letters are allowed, so this is one too many. The dialog stays open after the refusal,
  // and the text can be replaced.
  await content.fill('a'.repeat(61));
  await ok.click();
  await page.getByText('强通知最多允许输入60个字。').waitFor();
  await content.fill('Server room is hot');
  await ok.click();
  await content.waitFor({ state: 'detached' });
  const notice = page.locator('.im-content-list-item', { hasText: 'Server room is hot' });
  await notice.getByText('王小明').waitFor();
});

test('two people with one name, and names with an "@", stay who they are when the text is read anew', async () => {
  // The first two share a name, so only their uids tell them apart. The third has an "@" inside
  // the name, where a careless reading of the text would start another mention.
  const at = [
    { uid: '7', name: '张伟' },
    { uid: '9', name: '张伟' },
    { uid: '5', name: '王小明@上海' },
  ];
  // Joined in the order of the text, so a swapped, lost or added person changes the result.
  const mentioned = () =>
    page.evaluate(() => window._msgInputCom?.richValue.at.map(({ uid }) => uid).join(' '));
  await page.evaluate((people) => {
    const val = people.map(({ name }) => `@${name}\u2004`).join(' ');
    window._msgInputCom?.insertRichValue({ msgs: [{ key: 'txt', val }], at: people });
  }, at);
  expect(await mentioned()).toBe('7 9 5');
  // The way to another conversation and back makes the editor rebuild the mentions from the stored
  // draft.
  await row(COLLEAGUE).click();
  await row(GROUP).click();
  await expect.poll(mentioned).toBe('7 9 5');
  // Cutting and pasting goes through the clipboard, which has to carry the uids along; from the
  // names alone 7 and 9 could not be told apart.
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Control+x');
  await page.keyboard.press('Control+v');
  await expect.poll(mentioned).toBe('7 9 5');
});
