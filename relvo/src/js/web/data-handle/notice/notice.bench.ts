/*
 * Measures the mean time a notice takes from a raw text frame to the listener of `ToMsgNotice`.
 * The link is a real one, but once it stands the frames go straight into its transport, so the
 * network has no part in the figure.
 */
import { startServer } from 'server';
import connect from 'socket.io-client';
import type { Bench } from '../../../../../../scripts/bench';
import { init } from '../../../entry';
import { encode } from '../msg-analysis';

const PUSHES = 1000;

const notice = {
  from_app_id: '1',
  srv_msg_id: '7203118827331584001',
  push_msg: JSON.stringify({
    protocol: '1003',
    content: { srv_msg_id: '7203118827331584000', msg_content: JSON.stringify(encode('Hello')) },
  }),
};

/** One notice that every event of its command looks at. */
const bench: Bench = async () => {
  const server = await startServer();
  const link = connect(server.address, { transports: ['websocket'], forceNew: true });
  await new Promise((done) => link.once('connect', done));
  const io = init();
  io.ReOn(link);
  let heard = 0;
  io.application.ToMsgNotice.on(() => {
    heard += 1;
  });
  // Read only after "connect". With websocket as the only transport, no upgrade can replace it
  // during the run.
  const { transport } = Reflect.get(link.io, 'engine');
  const start = performance.now();
  for (let n = 0; n < PUSHES; n += 1) transport.onData(`42${JSON.stringify(['10012', notice])}`);
  // The loop ends once as many calls were heard as pushes went in, so a dropped push would keep it
  // running.
  while (heard < PUSHES) await new Promise(setImmediate);
  const measured = (performance.now() - start) / PUSHES;
  link.close();
  await server.close();
  const name = 'an application notice through all its events';
  return [{ name, measured, yardstick: 1, unit: 'ms', atMost: 1 }];
};

export default bench;
