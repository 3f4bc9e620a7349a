import { type RunningServer, SAMPLE, startServer } from 'server';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type InitSockets, init } from '../../../entry';
import type { Rec } from '../../../types';
import type { NoticeOn } from '../../data-handle/notice';

let server: RunningServer;
let io: InitSockets;

beforeAll(async () => {
  server = await startServer();
  io = init();
});
afterAll(async () => {
  await io.login.GoLogout();
  await server.close();
});

const next = <T>(event: NoticeOn<T>) => new Promise<T>((resolve) => event.once(resolve));

const device = () => ({
  ip: server.address,
  dev_type: '5',
  client_ver: '6.13.6',
  client_umid: 'device-1',
});

async function logIn(): Promise<Rec> {
  const { account, password } = SAMPLE;
  const verified = await io.login.GoVerifyAccountsV2({ ...device(), account, password });
  const [person] = verified.datas as Rec[];
  return io.login.GoLogin({ ...device(), login_type: '8', auth_key: person?.auth_key });
}

it('logs on with a password and keeps what the session needs', async () => {
  const keptAlive = next(io.login.ToKeepAlive);
  const result = await logIn();
  expect(result).toMatchObject({
    res: { err_code: '0' },
    uid: SAMPLE.uid,
    corp_infos: [{ cid: SAMPLE.cid }],
    user_info: { uid: SAMPLE.uid },
  });
  expect([io.uid, io.cid]).toEqual([SAMPLE.uid, SAMPLE.cid]);
  const [logon] = server.received('1000');
  expect(logon?.data).toMatchObject({ version: '398080', uid: SAMPLE.uid, build: '' });
  expect((await keptAlive).res).toMatchObject({ err_code: '0' });
});

it('logs on again by itself when the link was lost', async () => {
  const events = [io.ToDisconnect, io.ToReconnect, io.ToReLogoning, io.ToReLogon].map((event) =>
    next<unknown>(event as NoticeOn<unknown>),
  );
  server.dropLinks();
  await Promise.all(events);
  expect(server.received('1000')).toHaveLength(2);
});
