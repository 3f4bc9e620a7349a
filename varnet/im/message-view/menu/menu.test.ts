// @vitest-environment jsdom
import { runInAction } from 'mobx';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../../shared/page/page.fake';
import type { DownloadInfo, MessageBody, SessionRecord } from '../../../shared/types';
import { NOW, startStore } from '../../store/store.fake';
import type { MessageData } from '../item';

// `open` writes its html into the body, so what an earlier test left there must go.
beforeEach(() => document.body.replaceChildren());
afterEach(clearPage);

/**
 * The uid of the user who is logged in. As the id of a session it stands for the conversation with
 * oneself.
 */
const ME = '1';
/**
 * Seconds, equal to the limit in `changing.ts`. `DAY` and `DAY + 1` therefore test both sides of
 * it.
 */
const DAY = 86_400;

/**
 * What a case says about its message. `open` fills in the rest: a text from somebody else, sent
 * just now, in group 20.
 */
interface Given {
  /** The other person, group 20 by default; "1" is the conversation with oneself. */
  session?: string;
  /**
   * Given as a number, turned into the string that a message carries. The default, 1, is a text.
   */
  type?: number;
  item?: MessageBody['dt'];
  /**
   * Decides the sender in both places where the message names him: user 1 if true, user 5 if not.
   */
  isOwn?: boolean;
  /**
   * Seconds before `NOW`, from which the time of the message is reckoned.
   */
  age?: number;
  /**
   * Becomes the `permissions` of group 20. The table uses `MEMBER` where a case names no role.
   */
  role?: string;
  /**
   * Who marked the message, and how. It is left out of the message altogether when not given.
   */
  pin?: { action: number; op_uid: string };
  /**
   * Filed under the id `m`, so it matters for `FILE` and `IMAGE`, whose items have that mid.
   */
  download?: Partial<DownloadInfo>;
  /**
   * Narrows the menu to the entries listed in `IN_RECORDS`.
   */
  isChatRecord?: boolean;
  /** The message is in the editor. */
  isEdited?: boolean;
  /** What is pressed inside the message. */
  html?: string;
}

/**
 * Sets up a fresh store and page for one test and returns `open`, which gives the menu itself, and
 * `keysOf`, which gives its keys as text.
 */
async function start() {
  const files = { fileInfo: new Map<string, string>(), downingInfo: new Map() };
  // With a prefix for addresses a file has an address at once, so `save` needn't ask for one and
  // can be chosen immediately.
  const page = await startStore({ login: { uid: ME, cid: '7', imgUrlPrefix: 'https://f/' } });
  const file = { ...files, downloadInfo: new Map<string, Partial<DownloadInfo>>() };
  // The page state holds this very object, so a download that `open` adds later is seen by the
  // menu.
  Object.assign(globalThis.__zxMainStore__?.state ?? {}, { file });
  // Loaded after `startStore`, so that the store and the page stand before the modules of the menu
  // are evaluated.
  const { entriesOf } = await import('./groups');

  const open = (given: Given) => {
    const { session = '20', type = 1, isOwn = false, age = 0, role, html = '' } = given;
    const isGroup = session === '20';
    // MobX state is changed inside an action, and both records are in place before observers
    // react.
    runInAction(() => {
      page.state.group.groupInfo.set('20', { id: '20', permissions: role } as never);
      page.state.session.sessionInfo.set(session, { id: session } as SessionRecord);
    });
    if (given.download) file.downloadInfo.set('m', given.download);
    const uid = isOwn ? ME : '5';
    const data: MessageData = {
      serverId: '9',
      msgOrder: '9',
      fromId: uid,
      isChatRecord: given.isChatRecord,
      msg: {
        r: { type: String(type), ts: NOW - age, ...(given.pin && { pin: given.pin }) },
        u: { uid, n: '李四' },
        dt: given.item ?? [{ txt: { v: '好' } }],
      },
    };
    // The message under test has the id 9. An editor that holds 9 is editing it, one that holds 8
    // is busy with another.
    const modifyInfo = { id: given.isEdited ? '9' : '8' };
    window._msgInputCom = { state: { modifyInfo } } as typeof window._msgInputCom;
    // `isThere` looks the message up when an item is clicked. Without this record the click on the
    // sticker would end in the error tip.
    runInAction(() => page.state.message.messageInfo.set('9', { ...data, type: String(type) }));
    document.body.innerHTML = `<div>${html}</div>`;
    const [item = null] = document.body.children;
    // Undefined when the html has no such element, as when a menu is opened without the pointer.
    const pressed = item?.querySelector('.pressed') ?? undefined;
    return entriesOf({ data, session: { id: session, type: isGroup ? '2' : '1' }, pressed, item });
  };
  // One line for the whole menu: a space between keys, a bar between groups. A case thus checks
  // order and grouping as well as presence.
  const keysOf = (given: Given) =>
    open(given)
      .map((group) => group.map(({ key }) => key).join(' '))
      .join(' | ');
  return { ...page, open, keysOf, file };
}

/**
 * The mid `m` is the key under which `open` files a download.
 */
const FILE = [{ file: { mid: 'm', n: 'a.pdf', ext: 'pdf', s: '5' } }];
const IMAGE = [{ img: { mid: 'm', n: 'a', ext: 'png' } }];
const [OWNER, MEMBER] = ['104', '110'];
/**
 * The keeping entries in a group. `ALONE` is the same without `stick`, which is for groups.
 */
const KEPT = 'collection stick pin later';
const ALONE = 'collection pin later';
/**
 * `TICKED` is a mark set by user 5, so user 1 may not remove it unless he leads the group. `SAVED`
 * is a complete download, 5 of 5 bytes; a case that lowers `receivedBytes` to 2 makes it one under
 * way.
 */
const [TICKED, SAVED] = [
  { action: 1, op_uid: '5' },
  { savePath: '/a.pdf', totalBytes: 5, receivedBytes: 5 },
];

// Each row has a name, the situation and the expected keys. Neighbouring rows often differ in one
// condition, such as the age, the role or the state of a download, to show what that condition
// alone changes.
test.each<[string, Given, string]>([
  [
    'an own text',
    { isOwn: true, age: DAY },
    `copy forward quote | ${KEPT} forward2H5App quick multi | recall reedit delete`,
  ],
  [
    'the day after',
    { isOwn: true, age: DAY + 1 },
    `copy forward quote | ${KEPT} forward2H5App quick multi | delete`,
  ],
  [
    'a note to oneself of last year',
    { session: ME, isOwn: true, age: 365 * DAY },
    `copy forward quote | ${ALONE} forward2H5App quick multi | recall reedit delete`,
  ],
  [
    'an old own text of whoever leads the group',
    { isOwn: true, age: 2 * DAY, role: OWNER },
    `copy forward quote | ${KEPT} forward2H5App quick multi | recall delete`,
  ],
  [
    'the text of a member of his',
    { age: 2 * DAY, role: OWNER },
    `copy forward quote | ${KEPT} forward2H5App quick multi | recallv delete`,
  ],
  [
    'an own strong notice',
    { type: 15, isOwn: true, role: OWNER },
    `copy forward quote | ${KEPT} forward2H5App multi | delete`,
  ],
  [
    'a text that is in the editor',
    { isOwn: true, isEdited: true },
    'copy forward | collection stick pin forward2H5App quick multi | recall reedit delete',
  ],
  [
    'what somebody else has marked',
    { session: '6', pin: TICKED },
    'copy forward quote | collection later forward2H5App quick multi | delete',
  ],
  [
    'a file',
    { session: '5', type: 13, item: FILE },
    `forward quote | save | ${ALONE} forward2H5App quick multi | delete`,
  ],
  [
    'a file on this computer',
    { session: '5', type: 13, item: FILE, download: SAVED },
    `forward quote | save openfile openfinder | ${ALONE} forward2H5App quick multi | delete`,
  ],
  [
    'a file on its way',
    { session: '5', type: 13, item: FILE, download: { ...SAVED, receivedBytes: 2 } },
    `forward quote | save | ${ALONE} forward2H5App quick multi | delete`,
  ],
  [
    'a name card',
    { session: '5', type: 10 },
    'forward quote | pin later forward2H5App multi | delete',
  ],
  ['an app’s card', { session: '5', type: 12 }, 'quote | pin later | delete'],
  ['a text in the records', { isOwn: true, isChatRecord: true }, 'copy forward | goSesMsg'],
  [
    'a picture in the records',
    { type: 4, item: IMAGE, isChatRecord: true, download: SAVED },
    'copy forward | save openfile openfinder | goSesMsg',
  ],
  [
    'somebody’s picture',
    { html: '<div class="ulogo-wrap"><img class="pressed"></div>' },
    'send_msg at_user to_ucard cp_uname',
  ],
  [
    'the other’s picture where two talk',
    { session: '5', html: '<div class="ulogo-wrap"><img class="pressed"></div>' },
    `copy forward quote | ${ALONE} forward2H5App quick multi | delete`,
  ],
  ['a quote', { html: '<p data-rf-org-msg-id="3"><b class="pressed"></b></p>' }, 'go_rf_msg'],
])('%s offers what can be done with it', async (_name, given, expected) => {
  const { keysOf } = await start();
  // The role of a case comes later in the object and so replaces `MEMBER`.
  expect(keysOf({ role: MEMBER, ...given })).toBe(expected);
});

test('of several pictures in a message, the one under the pointer is meant', async () => {
  const { open, action } = await start();
  // The second name already ends in its extension, though in capitals. `fileOf` compares without
  // regard to case, so the name stays `y.JPG` and doesn't become `y.JPG.jpg`.
  const item = [{ img: { mid: 'a', n: 'x' } }, { img: { mid: 'b', n: 'y.JPG', ext: 'jpg' } }];
  const marks = 'data-fid="b" data-md5="d" data-size="5" data-width="2" data-height="3"';
  // The pressed element lies beside the picture within the frame, so the picture must be found
  // through what surrounds it.
  const html = `<span class="pic-frame"><img class="item-pic" ${marks}><i class="pressed"></i></span>`;
  // Skips the sharing group and takes the first two items of the file group. Had it fewer, the
  // names would be undefined and the expectations below would fail.
  const [, [save, sticker] = []] = open({ type: 19, item, html });
  // The title of `save` is a React element, so the file is read from its props.
  expect(save?.title).toMatchObject({ props: { file: { fid: 'b', name: 'y.JPG' } } });
  expect(save?.disable).toBe(false);
  const add = vi.spyOn(action.emo, 'addFavoriteEmoji').mockResolvedValue(true);
  sticker?.onClick?.(new MouseEvent('click') as never);
  // Size, width and height stay strings, as they stand in the data attributes.
  expect(add).toHaveBeenCalledWith({
    mid: 'b',
    md5: 'd',
    size: '5',
    width: '2',
    height: '3',
    ext: 'jpg',
  });
});
