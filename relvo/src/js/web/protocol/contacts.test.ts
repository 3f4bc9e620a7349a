import { beforeEach, expect, it } from 'vitest';
import { geData } from '../data-handle/main/ge-data';
import { getUserList, isExUser } from './cloudContacts';
import * as commands from './contacts';
import { getCorpUserInfo } from './corp';

const own = { uid: '11', cid: '22' };
const req = { ...own, trans_id: expect.stringMatching(/^[0-9A-F]{32}$/) };

beforeEach(() => {
  Object.assign(geData, { ...own, dev_type: '2' });
});

it('asks about the own user and organisation unless others are named', () => {
  const { getUserDeptList, getCorpData, getUserCorpDeptData, getCorpUserPos } = commands;
  const other = { uid: '5', cid: '6' };
  expect([
    getUserDeptList.interface(),
    getUserDeptList.interface({ corp_user: other }),
    getCorpData.interface({ ids: '5', type: 2 }),
    getCorpData.interface(),
    getUserCorpDeptData.interface(),
    getUserCorpDeptData.interface({ pids: '7', other_cid: 6 }),
    getCorpUserPos.interface(),
    getCorpUserPos.interface({ corp_users: [] }),
    commands.getDeptVisible.interface(),
    getCorpUserInfo.interface(),
    getUserList.interface({ mask: 127 }),
    isExUser.interface({ uids: [1, 1] }),
  ]).toEqual([
    { dept_id: '0', isInfo: '0', corp_user: own, req },
    { dept_id: '0', isInfo: '0', corp_user: other, req },
    { other_cid: '', type: '2', info: '0', ids: ['5'], req },
    { other_cid: '', type: '0', info: '0', req },
    { other_cid: '', pids: ['11'], type: '4', req },
    { other_cid: '6', pids: ['7'], type: '4', req },
    { corp_users: [own], req },
    { corp_users: [], req },
    { begin_iterator: '0', end_iterator: '1000', req },
    { info_mask: '0', user_corp_mask: '0', users: [], req },
    { mask: '127', client_uc: '0', verify_status: '0', dev_type: '2', req },
    { uids: ['1', '1'], req },
  ]);
});
