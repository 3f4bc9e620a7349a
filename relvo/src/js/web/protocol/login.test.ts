/*
 * Checks the login records and the mapping from pushes to kick codes, with the shared `geData` as
 * the source of user, version and device.
 */
import { expect, it } from 'vitest';
import type { Rec } from '../../types';
import { geData } from '../data-handle/main/ge-data';
import { keepAlive, kicked, login } from './login';

it('says who logs on, from which version and device', () => {
  Object.assign(geData, { uid: '11', client_ver: '1.2.9', client_umid: 'd"1', dev_type: '2' });
  // The uid in `geData` wins over the one passed in, while the caller's `dev_type` is kept and
  // becomes text.
  const record = login.interface({ token: 't', dev_type: 5, uid: 'somebody else' });
  expect(record).toMatchObject({ token: 't', dev_type: '5', uid: '11', version: '68352' });
  expect(JSON.parse(String((record as Rec).dev_desc))).toMatchObject({
    model: '',
    deviceid: 'd"1',
  });
  expect(keepAlive.interface()).toMatchObject({ req: { uid: '11' }, dev_type: '2' });
});

it('takes these notices for kicks, with these codes', () => {
  const codeOf = (key: string, push: Rec) => {
    const descriptor = kicked.find((kick) => kick.key === key);
    // `fnData` runs first and `condition` judges its result, so a code counts only if the enriched
    // push still matches.
    const notice = descriptor?.fnData?.(push, {}) as Rec;
    return descriptor?.condition?.(notice) && notice.sdk_err_code;
  };
  const passThrough = (event: string, protocol = 1007) =>
    codeOf('10024', { notice: JSON.stringify({ protocol, content: { event } }) });

  // 'toString' is inherited by plain objects, so it would match if the lookup did not ask for own
  // keys.
  const notices = ['1', '2', '3', 'toString'].map((notice_type) => codeOf('1003', { notice_type }));
  expect(notices).toEqual([false, '10070', '10033', false]);
  const events = ['1', '2', '3', '4', '7', '5'].map((event) => passThrough(event));
  expect(events).toEqual(['10071', '10072', '10073', '10074', '10077', '10075']);
  expect([passThrough('1', 1100), codeOf('10024', {})]).toEqual([false, false]);
});
