// @vitest-environment jsdom
import { renderToStaticMarkup } from 'react-dom/server';
import { afterEach, expect, test } from 'vitest';
import { clearPage, fakePage } from '../page/page.fake';
import type { PickerItem } from '../types';
import {
  getAliasById,
  getFoldConf,
  groupInfoFormat,
  markExternalUsers,
  sessionFormat,
  userInfoFormat,
} from './index';

afterEach(clearPage);

test('a conversation without a name takes that of the stores, by its type', () => {
  fakePage({
    users: { 5: { name: '张三', avatarUrl: 'u' } },
    apps: { 5: { name: '公告', url: 'a' } },
    groups: { 5: { name: '项目组' } },
  });
  const shown = (conversation_type: string, info = {}) => {
    const { title, avatarUrl } = sessionFormat(
      { conversation_id: '5', conversation_type, info },
      '1',
    );
    return [title, avatarUrl];
  };
  expect(shown('1')).toEqual(['张三', 'u']);
  expect(shown('3')).toEqual(['公告', 'a']);
  expect(shown('2')).toEqual(['项目组', '']);
  expect(shown('1', { name: '三' })).toEqual(['三', '']);
});

test('an entry with nothing in it still is a conversation', () => {
  expect(sessionFormat({ id: '5' }, '1')).toMatchObject({
    id: '5',
    title: '',
    msg: '',
    flags: { at: 0, audio: 0, follow: 0, emoji: 0 },
    mark: 0,
    updateTime: '0',
    sortWeight: 0,
    isOneCompany: '1',
    groupType: false,
  });
});

test('unread messages of somebody the user follows set one flag, however many they are', () => {
  fakePage({ follows: ['5'] });
  const flags = { explicit_flag: { follow_msg: '1' } };
  expect(sessionFormat({ id: '5', unread_msg_num: '3', ...flags }, '1').flags.follow).toBe(1);
  expect(sessionFormat({ id: '5', unread_msg_num: '0', ...flags }, '1').flags.follow).toBe('1');
});

test('where both organisations are known they decide who is outside', () => {
  const info = { label: 1, corp_list: [{ cid: '20' }] };
  expect(sessionFormat({ id: '5', info }, '1').isOneCompany).toBe('1');
  fakePage({ login: { cid: '10' } });
  expect(sessionFormat({ id: '5', info }, '1').isOneCompany).toBe('0');
});

test('a person shows the departments from the top down', () => {
  const depts = [{ dept_name: '客户端组' }, { dept_name: '研发部' }, { dept_name: '公司' }];
  const user = userInfoFormat({
    uid: 7,
    gender: '99',
    corp_list: [
      { cid: '1', dept_list: [{ depts, pos_info: { pos_name: '工程师' } }] },
      { cid: '2', dept_list: [{ depts: [] }] },
    ],
  });
  expect(user).toMatchObject({ uid: '7', cid: '2', sex: '', isIdleUser: false });
  expect(user.department).toMatchObject([
    { dept: '研发部/客户端组', companyName: '公司', companyId: '1', post: '工程师' },
    { dept: '', companyName: '', companyId: '2', post: '' },
  ]);
});

test("a group's own organisation is its host's", () => {
  const announce = { groupNotice: 'x' };
  expect(
    groupInfoFormat({ group_id: '1', cid: '2', host_cid: '3', in_group: '1', announce }),
  ).toMatchObject({ id: '1', cid: '3', mainCid: '3', isInGroup: true, notice: announce });
});

test('app conversations fold only where the organisation says so', () => {
  expect(getFoldConf()).toMatchObject({ isSwitch: false, whiteMap: {}, title: '订阅号消息' });
  fakePage({
    company: { fold_conf: { switch: '1', white_list: ['8'], oa_channel: { name: '号' } } },
  });
  expect(getFoldConf()).toMatchObject({ isSwitch: true, whiteMap: { 8: 1 }, title: '号' });
});

test('a remark is empty where there is none', () => {
  expect(getAliasById('1')).toBe('');
  fakePage({ aliases: { 1: { alias: '一' } } });
  expect(getAliasById('1')).toBe('一');
  expect(getAliasById('1', true)).toEqual({ alias: '一', description: '' });
  expect(getAliasById()).toBe('');
});

test('pickers tag people and lock those who are outside', () => {
  const users: PickerItem[] = [
    { key: '1', is_one_company: '0', is_external_user: '1' },
    { key: '2', isRobot: true, is_one_company: '0' },
    { key: '3', isDeptGroup: true, itemType: 'group' },
  ];
  const [contact, robot, group] = markExternalUsers({ users });
  expect(contact).toMatchObject({ itemType: 'user', isSelected: false, isChangeChecked: false });
  expect(renderToStaticMarkup(contact?.small)).toBe(
    '<span class="im-tag im-tag1" data-tips="联系人">联系人</span>',
  );
  expect(renderToStaticMarkup(robot?.small)).toContain('外部');
  expect(group).toMatchObject({ itemType: 'group', path: [{ itemType: 'user' }] });
  expect(group).not.toHaveProperty('isSelected');

  const free = markExternalUsers({ users: [{ key: '1', is_one_company: '0' }], extDisable: false });
  expect(free[0]).not.toHaveProperty('isSelected');
  expect(markExternalUsers({ users, filterRobot: true })).toHaveLength(2);
});
