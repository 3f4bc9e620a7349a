// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage, fakePage } from '../../../shared/page/page.fake';
import { asked, ok, pushes, settled } from './io.fake';
import { openTrain } from './train.fake';

vi.mock('../../io', () => import('./io.fake'));

// Vitest runs a function returned from `beforeEach` as a cleanup, so `void` keeps the result of
// `fakePage` from being taken for one.
beforeEach(() => void fakePage());
afterEach(clearPage);

type Train = ReturnType<typeof openTrain>['train'];

/**
 * The id doubles as the time of sending, so a message with a higher id is also the later one.
 */
const message = (id: string, more = {}) => ({
  svr_msg_id: id,
  to_gid: '70',
  from_uid: '8',
  send_time: id,
  readstatus: '0',
  ...more,
});
const reply = (svr_msg_id: string, more = {}) => ({
  svr_msg_id,
  to_gid: '70',
  to_uid: '0',
  update_time: svr_msg_id,
  json: { reactions: [{ emoji: '[强]', num: 1 }] },
  isAddEmoji: true,
  ...more,
});
const idsAt = (train: Train, key: 'at' | 'emoji') =>
  train.getItemByKey(key)?.list.map(({ svr_msg_id }) => svr_msg_id);
/**
 * Takes the key first and the store later, so that the result can stand as `found` in a case.
 */
const isLit = (key: 'at' | 'follow' | 'todo') => (train: Train) => train.getItemByKey(key)?.active;

/** What is asked for, what the server answers, what happens before the answer arrives, and what is there then. */
const CASES: [
  what: string,
  request: string,
  answer: unknown,
  ask: (train: Train) => Promise<unknown>,
  meanwhile: (train: Train) => void,
  found: (train: Train) => unknown,
  expected: unknown,
][] = [
  [
    'followed people',
    'GoGetFollowList',
    ok({ list: [{ uid: '6' }, { uid: '7' }] }),
    (train) => train.getFollowList(),
    () => {
      // The answer still names 6 and doesn't know 8. Since 6 was removed and 8 added after the
      // request, only 7 comes from the answer, and 8 stays.
      pushes.ToSetFollowNotice.tell({ event: '110012', datas: { uid: '6' } });
      pushes.ToSetFollowNotice.tell({ event: '110011', datas: { uid: '8' } });
    },
    (train) => [...train.state.followUsers.keys()].sort(),
    ['7', '8'],
  ],
  [
    'an own change that was taken back elsewhere',
    'GoAddFollow',
    ok(),
    (train) => train.setFollow('add', '7', '5'),
    () => {
      // Another device adds and then removes the person before the answer to the own request
      // arrives. That answer reports success, yet it must not put 7 back.
      pushes.ToSetFollowNotice.tell({ event: '110011', datas: { uid: '7', cid: '5' } });
      pushes.ToSetFollowNotice.tell({ event: '110012', datas: { uid: '7', cid: '5' } });
    },
    (train) => train.state.followUsers.size,
    0,
  ],
  [
    'mentions',
    'GoGetAtMeMsgList',
    ok({ hits: [message('5'), message('4')] }),
    (train) => train.atItemUpdate(),
    (train) => train.addAtMeMsg(message('6')),
    (train) => idsAt(train, 'at'),
    ['6', '5', '4'],
  ],
  [
    'mentions that are read',
    'GoGetAtMeMsgList',
    ok({ hits: [message('5')] }),
    (train) => train.atItemUpdate(),
    (train) => {
      // The answer still carries message 5 as it was before it was read, and must not light the
      // shortcut again.
      train.updateMsgTrainReadStatus({ msgId: '5' });
    },
    isLit('at'),
    false,
  ],
  [
    'emoji of others',
    'GoGetEmojiReactionMsg',
    ok({ hits: [reply('5')] }),
    (train) => train.emojiItemUpdate(),
    (train) => train.updateEmojiItem(reply('6')),
    (train) => idsAt(train, 'emoji'),
    ['6', '5'],
  ],
  [
    'the light of followed people',
    'GoGetLastFollowMsg',
    ok({ hits: [] }),
    (train) => train.followItemUpdate(),
    (train) => train.addFollowMsg(message('6')),
    isLit('follow'),
    true,
  ],
  [
    'the light of what is put aside',
    'GoGetDealLaterCount',
    ok(undefined, { count: '0' }),
    (train) => train.todoItemUpdate(),
    () => pushes.ToDealLaterNotice.tell({ event: '131011', datas: { undo: '1' } }),
    isLit('todo'),
    true,
  ],
];

// Runs every case against the same start: two mentions known, the emoji list open and the others
// closed. That matters to the expected values, because a pushed emoji reply enters only an open
// list, and a followed message lights only a closed one.
test.each(CASES)('news is newer than an answer that was asked for before: %s', async (...one) => {
  const [, request, answer, ask, meanwhile, found, expected] = one;
  const { train } = openTrain();
  // Starts listening to the pushes, without which the cases that use `tell` would change nothing.
  train.initMsgTrain();
  await settled();
  await train.atItemUpdate([message('5'), message('4')]);
  train.setCurrItemKey('emoji');
  // Lets requests that opening the item has started finish before the answer under test is put in
  // place.
  await settled();
  // Runs the news inside the request itself, so it falls after the question was asked and before
  // its answer is handed back.
  asked(request).mockImplementation(async () => {
    meanwhile(train);
    return answer;
  });
  await ask(train);
  expect(found(train)).toEqual(expected);
});
