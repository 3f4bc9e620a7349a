/*
 * Talks to one running test server as clients do, over HTTP and over sockets, and now and then
 * looks into its `world` to see what was really stored. The server starts before the first test
 * and closes after the last, so whatever a test leaves behind, such as logins or unused script
 * rules, is still there for the next one. Tests that wait for an event ask for it first and cause
 * it afterwards, since an event that has already passed would leave them waiting.
 */
import { createHash } from 'node:crypto';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { SAMPLE, status } from './index';
import { type Fields, startTestServer, type TestServer } from './testing';

let server: TestServer;

beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.close());

/**
 * Sends a form and gives the parsed body alone, so a test that looks at the HTTP status calls
 * `fetch` itself. An answer that isn't JSON fails here, before the test sees it.
 */
async function post(path: string, fields: Record<string, string>): Promise<Fields> {
  const response = await fetch(`${server.address}/${path}`, {
    method: 'POST',
    body: new URLSearchParams(fields),
  });
  expect(response.headers.get('content-type')).toContain('application/json');
  return response.json();
}

const md5 = (value: string) => createHash('md5').update(value).digest('hex');

/**
 * Logs in over HTTP in two steps: the account and the digest of its password give an `auth_key`,
 * and the first one found is traded for the tokens. Nothing is expected here, so callers check the
 * record themselves.
 */
async function token(): Promise<Fields> {
  const verified = await post('v2/login/verifyAccounts', {
    login_type: '1',
    account: SAMPLE.account,
    encrypt_type: '0',
    encrypt_password: md5(SAMPLE.password),
  });
  const [found] = verified.datas as Fields[];
  return post('v2/login/getToken', { login_type: '8', auth_key: String(found?.auth_key) });
}

describe('login', () => {
  it('gives a token for the right password only', async () => {
    const wrong = await post('v2/login/verifyAccounts', {
      account: SAMPLE.account,
      encrypt_password: md5('guess'),
    });
    expect(wrong).toMatchObject({ err_code: '10002011' });
    expect(await token()).toMatchObject({ err_code: '0', uid: SAMPLE.uid, cids: [SAMPLE.cid] });
  });

  it('answers commands only after the socket login', async () => {
    const stranger = await server.open();
    // Both clients send this same record, so only the login can make the difference between the
    // answers.
    const record = { uids: [SAMPLE.uid], mask: '5', req: { trans_id: 'T' } };
    // This socket has not logged in and comes without the `ask` of a person, so its
    // acknowledgement is turned into a promise by hand.
    const refused = await new Promise<Fields>((done) => stranger.emit('2008', record, done));
    expect(refused.res).toMatchObject({ err_code: '126', trans_id: 'T' });
    const known = await (await server.login(SAMPLE.account)).ask('2008', record);
    // The mask adds up bits: 5 is 1 + 4, and the answer holds one entry for each of the two.
    expect(known.users).toEqual([
      {
        uid: SAMPLE.uid,
        datas: [
          { mask: '1', mask_value: { value_64: SAMPLE.uid } },
          { mask: '4', mask_value: { value_64: '张三' } },
        ],
      },
    ]);
  });

  it('keeps an old refresh token until its successor is used', async () => {
    const first = await token();
    const refresh = (record: Fields) =>
      post('v1/refreshToken', {
        refresh_token: String(record.refresh_token),
        uid: SAMPLE.uid,
      });
    // The successor that this gives is thrown away, as if the answer had been lost. The first
    // token must therefore work once more on the next line.
    await refresh(first);
    const second = await refresh(first);
    expect(second.err_code).toBe('0');
    // Using the second token is what ends the first, so the order of these two expectations
    // matters: swapped, the first token would still be good.
    expect((await refresh(second)).err_code).toBe('0');
    expect((await refresh(first)).err_code).toBe('10000017');
  });

  it('ends a login with every token that it was given', async () => {
    const person = await server.login('wangxiaoming');
    const { refreshToken = '' } = server.world.sessions.find(person.token) ?? {};
    // Gives the login a further access token, other than the one that the socket logged in with.
    const fresh = await post('v1/refreshToken', { refresh_token: refreshToken, uid: person.uid });
    // A request that needs a token, sent twice: it is accepted before the command `1002` and
    // refused after it, though that command came over the socket and not over HTTP.
    const use = () => post('im/user/config', { access_token: String(fresh.access_token) });
    expect((await use()).err_code).toBe('0');
    await person.ask('1002', {});
    expect((await use()).err_code).toBe('10000007');
  });

  it('sends a device off when another of its kind logs in', async () => {
    const first = await server.login('lisi', 'device-a');
    // Asked for before the second login, which is what sets the notice off.
    const kicked = first.next('1003');
    await server.login('lisi', 'device-b');
    expect(await kicked).toMatchObject({ notice_type: '2' });
    // The first device can still send and gets an answer, but with the same code as a client that
    // never logged in.
    expect((await first.ask('100', {})).res).toMatchObject({ err_code: '126' });
  });

  it('logs in with a confirmed QR code', async () => {
    const { datas } = await post('qrcode/getQrcode', {});
    const key = String((datas as Fields).qrcode_key);
    // Started but not awaited until the code has been scanned, so the test doesn't count on an
    // answer that comes before the confirmation.
    const polled = post('qrcode/getAuthKey', { qrcode_key: key });
    server.scanQrCode();
    const { auth_key } = (await polled).datas as Fields;
    const record = await post('v2/login/getToken', { login_type: '4', auth_key: String(auth_key) });
    expect(record.uid).toBe(SAMPLE.uid);
  });
});

describe('scripting', () => {
  it('answers once as told, then as usual', async () => {
    // Rules for one name form a queue, and each request uses up one. The empty rule goes to the
    // first request, which is answered as usual, so the `7` is left for the second.
    server.pass('v2/login/getWay');
    server.answerOnce('v2/login/getWay', { err_code: '7' });
    expect((await post('v2/login/getWay', {})).err_code).toBe('0');
    expect((await post('v2/login/getWay', {})).err_code).toBe('7');
    server.answerOnce('v2/login/getWay', { err_code: '126' });
    expect((await post('v2/login/getWay', {})).err_code).toBe('126');
    expect((await post('v2/login/getWay', {})).err_code).toBe('0');
    // An answer can also be a bare HTTP status instead of a record.
    server.answerOnce('v2/login/getWay', status(502));
    const response = await fetch(`${server.address}/v2/login/getWay`, { method: 'POST' });
    expect(response.status).toBe(502);
  });

  it('withholds an acknowledgement until it is released', async () => {
    const client = await server.login('emma.brown');
    const release = server.hold('100');
    // Resolves when the server has the request. It has to be asked for before the sending, because
    // only requests that come later are reported.
    const received = server.next('100');
    let answered = false;
    const answer = client.ask('100', {}).then(() => {
      answered = true;
    });
    // Without this wait, `answered` could be false merely because the request was still on its
    // way.
    await received;
    expect(answered).toBe(false);
    release();
    await answer;
  });

  it('loses a request, or only its answer', async () => {
    const client = await server.login('emma.brown');
    const say = (to_uid: string, cli_msg_id: string) =>
      client.ask('10000', { to_uid, cli_msg_id, msg: '{"dt":[]}' });
    const lucas = [...server.world.users.values()].find((user) => user.account === 'lucas.weber');
    // Reads the client ids of the messages straight from the server, since the client can't tell a
    // lost request from a lost answer. Before the first message there may be no conversation,
    // which counts as an empty list.
    const stored = () =>
      [...server.world.conversations.values()]
        .find(({ ids }) => ids.includes(client.uid) && ids.includes(lucas?.uid ?? ''))
        ?.messages.map(({ clientId }) => clientId) ?? [];
    let answers = 0;
    const count = () => {
      answers += 1;
    };
    // The first message never reaches the server. The second does, and only its answer is lost,
    // which is what `lose` does when no second argument is given.
    server.lose('10000', 'request');
    say(lucas?.uid ?? '', '1').then(count);
    server.lose('10000');
    say(lucas?.uid ?? '', '2').then(count);
    expect(await say(lucas?.uid ?? '', '3')).toMatchObject({ res: { err_code: '0' } });
    // The third message was sent last and has its answer, so the first two would have had theirs
    // by now.
    expect(answers).toBe(0);
    // Message 1 is missing because its request was lost. Message 2 was stored although its sender
    // never heard of it.
    expect(stored()).toEqual(['2', '3']);
    server.lose('v2/login/getWay');
    await expect(post('v2/login/getWay', {})).rejects.toThrow();
  });

  it.each(['politely', 'hard'] as const)('restarts %s where it was, knowing all', async (how) => {
    const client = await server.login('emma.brown');
    const lost = new Promise((done) => client.socket.once('disconnect', done));
    // Noted before the restart, because the client comes back to the address that it already
    // knows.
    const { address } = server;
    await server.restart(how, 20);
    // A polite stop tells the client that the server ends the link, while a hard one just breaks
    // the transport under it.
    expect(await lost).toMatch(how === 'politely' ? /server disconnect/ : /transport/);
    // A Socket.IO client doesn't reconnect by itself after a disconnect that the server sent, so
    // the test has to connect it.
    client.socket.connect();
    await client.enter();
    expect(server.address).toBe(address);
  });

  it('shakes a line until told to stop', async () => {
    const client = await server.login('emma.brown');
    const stop = server.shake(client.uid, 5);
    await new Promise((done) => client.socket.once('disconnect', done));
    stop();
    // Waited for only after the stop, as a link that came back earlier could have been shaken off
    // again.
    await new Promise((done) => client.socket.once('reconnect', done));
    await client.enter();
  });

  it('refuses one address, drops links and takes them back', async () => {
    // What is returned takes the refusal back. Until then, opening a new link has to fail.
    const allow = server.refuse(server.address);
    await expect(server.open()).rejects.toBeDefined();
    allow();
    const client = await server.login('emma.brown');
    const lost = new Promise((done) => client.socket.once('disconnect', done));
    // Both listeners are in place before the links drop, so a quick reconnect isn't missed.
    const back = new Promise((done) => client.socket.once('reconnect', done));
    server.dropLinks();
    expect(await lost).toMatch(/transport/);
    await back;
  });

  it('goes offline as a whole and comes back', async () => {
    const client = await server.login('emma.brown');
    const back = new Promise((done) => client.socket.once('reconnect', done));
    const comeBack = server.goOffline();
    // HTTP has to fail as well, not just the socket of the client.
    await expect(post('v2/login/getWay', {})).rejects.toThrow();
    comeBack();
    await back;
  });
});

describe('files', () => {
  // Builds the form for one piece of an upload. The end of the range is the position after the
  // last character: 11 characters from 0 on give `bytes=0-11`, and the next piece starts at 11.
  // Length and bytes agree because the tests send plain ASCII.
  const part = (content: string, start: number, fields: Record<string, string>) => {
    const form = new FormData();
    for (const [name, value] of Object.entries(fields)) form.append(name, value);
    form.append('partition', `bytes=${start}-${start + content.length}`);
    form.append('file', new Blob([content]));
    return form;
  };

  it('continues an upload where a broken one stopped, and checks the digest', async () => {
    const content = 'first part, second part';
    const { access_token } = await token();
    const fields = { access_token: String(access_token), filename: 'notes.txt', size: '23' };
    const upload = async (text: string, start: number, digest: string): Promise<Fields> => {
      const body = part(text, start, { ...fields, md5: digest });
      return (await fetch(`${server.address}/file/upload`, { method: 'POST', body })).json();
    };
    // The digest is that of the whole content and goes with each piece, so it can be checked only
    // when the last one is in.
    const digest = md5(content);
    expect(await upload(content.slice(0, 11), 0, digest)).toMatchObject({
      status: '2',
      size: '11',
    });
    // Sending the first 5 characters again doesn't shorten what is there: the size stays 11.
    expect(await upload(content.slice(0, 5), 0, digest)).toMatchObject({ size: '11' });
    // The remaining 12 characters bring the size to 23, which completes the file and gives it a
    // `url`.
    const done = await upload(content.slice(11), 11, digest);
    expect(done).toMatchObject({ status: '1', size: '23' });
    const stored = await fetch(String(done.url));
    expect(await stored.text()).toBe(content);
    expect(stored.headers.get('content-length')).toBe('23');
    // The pieces are complete but don't match the digest that came with them.
    expect(await upload(content, 0, md5('other'))).toMatchObject({ err_code: '10001016' });
  });

  it('takes a large file in one piece', async () => {
    const content = 'x'.repeat(3_000_000);
    const { access_token } = await token();
    const fields = { access_token: String(access_token), filename: 'large.txt', size: '3000000' };
    const body = part(content, 0, { ...fields, md5: md5(content) });
    // The one piece covers the whole size, so this first answer must already hold the `url`.
    const done = await fetch(`${server.address}/file/upload`, { method: 'POST', body });
    const { url } = await done.json();
    expect(await (await fetch(url)).text()).toBe(content);
  });

  it('gives players and resumed downloads the part that they ask for', async () => {
    const address = `${server.address}/file/get?fid=sample-film`;
    const whole = Buffer.from(await (await fetch(address)).arrayBuffer());
    const ask = async (range: string) => {
      const response = await fetch(address, { headers: { range: `bytes=${range}` } });
      const part = Buffer.from(await response.arrayBuffer());
      // The last value tells whether the part is the whole film, which is so only for the open
      // range from 0.
      return [response.status, response.headers.get('content-range'), part.equals(whole)] as const;
    };
    // Ranges in HTTP include their last byte, so a film of 1000 bytes ends at 999, and its last
    // ten bytes are 990 to 999.
    const end = whole.length - 1;
    expect(await ask('0-')).toEqual([206, `bytes 0-${end}/${whole.length}`, true]);
    expect(await ask('100-199')).toEqual([206, `bytes 100-199/${whole.length}`, false]);
    expect(await ask('-10')).toEqual([206, `bytes ${end - 9}-${end}/${whole.length}`, false]);
    const still = await fetch(`${address}&preview=1`);
    expect(still.headers.get('content-type')).toBe('image/jpeg');
  });

  it('breaks a download off as told', async () => {
    // Goes to the next file that is sent. The headers still arrive, so `fetch` succeeds, and it is
    // reading the body that must fail instead of giving a short file.
    server.paceFile({ breakAfter: 1000 });
    const response = await fetch(`${server.address}/file/content?fid=sample-photo`);
    await expect(response.arrayBuffer()).rejects.toThrow();
  });
});
