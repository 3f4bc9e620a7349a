/*
 * Brings up a server with a logged-in client for tests, and takes both down again.
 */
import { type RunningServer, SAMPLE, startServer } from 'server';
import { type InitSockets, init } from '../src/js/entry';
import type { Rec, Result } from '../src/js/types';

/** Logs a user of the sample organisation in. */
export async function logIn(
  io: Pick<InitSockets, 'login'>,
  address: string,
  account: string = SAMPLE.account,
): Promise<Result> {
  const device = { ip: address, dev_type: '5', client_ver: '6.13.6', client_umid: account };
  const { password } = SAMPLE;
  // Login takes two steps: the password check returns the `auth_key` that the login then presents
  // in place of the password. The same device data goes into both calls.
  const verified = await io.login.GoVerifyAccountsV2({ ...device, account, password });
  const [person] = verified.datas as Rec[];
  return io.login.GoLogin({ ...device, login_type: '8', auth_key: person?.auth_key });
}

/** A server and a client that has logged in to it. */
export async function startClient(): Promise<{ server: RunningServer; io: InitSockets }> {
  const server = await startServer();
  const io = init();
  await logIn(io, server.address);
  return { server, io };
}

export async function stopClient({ server, io }: Awaited<ReturnType<typeof startClient>>) {
  // Logging out needs an answer from the server, so it comes before the close.
  await io.login.GoLogout();
  await server.close();
}
