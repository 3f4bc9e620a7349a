/*
 * Checks the records of the user commands, the masks that select fields, and the conditions that
 * tell four notices apart.
 */
import { beforeEach, expect, it } from 'vitest';
import { geData } from '../data-handle/main/ge-data';
import { user, userCorp } from '../mask/user';
import * as commands from './user';

beforeEach(() => {
  Object.assign(geData, { uid: '11', cid: '22', dev_type: '2' });
});

const req = { cid: '22', uid: '11', trans_id: expect.stringMatching(/^[0-9A-F]{32}$/) };

it('sends records whose leaves are all texts', () => {
  const { getUserInfo, getUserInfoAcc, getUserCorpInfo, getUserStatus, setUserStatus } = commands;
  // Repeated uids are dropped for user info and status but kept for the company query. A mask that
  // is not given leaves no key, whereas an undefined `if_dept_list` becomes ''. Accounts and
  // mobile numbers turn into one condition apiece, in that order.
  expect([
    getUserInfo.interface({ uids: ['1', '2', '1'], mask: 135 }),
    getUserInfo.interface(),
    getUserInfoAcc.interface({ account: ['a', 'b'], mobile: ['139'] }),
    getUserCorpInfo.interface({ uids: ['1', '1'], if_dept_list: undefined }),
    getUserStatus.interface({ uids: ['1', '1'] }),
    setUserStatus.interface({ status: 2 }),
  ]).toEqual([
    { uids: ['1', '2'], if_dept_list: '0', mask: '135', req },
    { uids: [], if_dept_list: '0', req },
    {
      conds: [
        { type: '1', bind: { key: 'a', type: '97' } },
        { type: '1', bind: { key: 'b', type: '97' } },
        { type: '1', bind: { key: '139', type: '107' } },
      ],
      req,
    },
    { if_dept_list: '', uids: ['1', '1'], req },
    { uids: ['1'], req },
    { dev_type: '2', uid: '11', status: '2', req },
  ]);
});

it('asks for fields by name', () => {
  // The mask is a sum of bits: 135 is 128 + 4 + 2 + 1, one bit for each of the four names.
  expect(user.Get(['uid', 'name', 'avatar', 'account'])).toBe(135);
  // Without names the mask covers the default set; a name it does not know adds nothing and gives
  // '0'.
  expect([user.Get(), userCorp.Get(), user.Get(['password'])]).toEqual([62914303, 15, '0']);
});

it('tells the notices of its commands by their protocol', () => {
  const notices = [
    commands.msgTrainNotice,
    commands.stickerNotice,
    commands.setFollowNotice,
    commands.dealLaterNotice,
  ];
  // Conditions parse `push_msg` in place, so each gets its own copy and none sees what another has
  // parsed.
  const takers = (push: object) => notices.map(({ condition }) => condition?.({ ...push }));
  expect(takers({ push_msg: '{"protocol":11003}' })).toEqual([false, true, false, false]);
  expect(takers({ push_msg: '{}' })).toEqual([false, false, false, false]);
  expect(takers({})).toEqual([false, false, false, false]);
});
