// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test } from 'vitest';
import { clearPage, fakePage } from '../../shared/page/page.fake';
import { type Person, personOf } from './person';

// The login makes uid '1' the user himself; every other uid in the table is somebody else.
beforeEach(() => void fakePage({ login: { uid: '1' } }));
afterEach(clearPage);

type Flag =
  | 'isSelf'
  | 'isRobot'
  | 'isOneCompany'
  | 'isExternalUser'
  | 'isAddFriends'
  | 'isDel'
  | 'isIdle'
  | 'isFailed';
/**
 * Both answers count as successful and differ only in the status of the account.
 */
const active = { err_code: '0', datas: { user_info: { status: '1' } } };
const disabled = { err_code: '0', datas: { user_info: { status: '0' } } };

// Each row names all the flags that must be true. The robot shows that a label above 0 outweighs
// `oneCompany: '0'`.
test.each<[name: string, user: Person['userInfo'], profile: unknown, expected: Flag[]]>([
  ['oneself', { uid: '1', oneCompany: '1' }, active, ['isSelf', 'isOneCompany']],
  ['a colleague', { uid: '2', oneCompany: '1' }, active, ['isOneCompany']],
  ['a contact', { uid: '2', oneCompany: '0', externalUser: '1' }, active, ['isExternalUser']],
  ['a stranger', { uid: '2', oneCompany: '0', externalUser: '0' }, active, ['isAddFriends']],
  ['a stranger who has left', { uid: '2', oneCompany: '0' }, disabled, ['isIdle']],
  ['a robot', { uid: '2', oneCompany: '0', label: '1' }, active, ['isRobot', 'isOneCompany']],
  ['a deleted account', {}, { err_code: '10003012' }, ['isDel']],
  ['somebody who couldn’t be loaded', {}, { err_code: '31' }, ['isFailed']],
])('%s', (_name, user, profile, expected) => {
  // The rows without a record are asked for as '2', so that they aren't taken for the user.
  const person = personOf(user.uid ?? '2', user, profile);
  const flags = Object.entries(person).filter(([, value]) => value === true);
  // Comparing whole lists also catches a flag that is true without being expected; sorting makes
  // the order of the fields irrelevant.
  expect(flags.map(([name]) => name).sort()).toEqual([...expected].sort());
});
