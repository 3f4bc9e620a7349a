/*
 * Turns command-line options into a running server; the first SIGINT or SIGTERM closes it and only
 * then ends the process.
 */
import { parseArgs } from 'node:util';
import { HOW_TO_LOG_IN, startServer } from './index';

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '8400' },
    host: { type: 'string', default: '127.0.0.1' },
    data: { type: 'string' },
    quiet: { type: 'boolean', default: false },
  },
});

const server = await startServer({
  port: Number(values.port),
  host: values.host,
  ...(values.data && { dataFolder: values.data }),
  keepRequests: false,
}).catch((error: Error) => {
  console.error(`The server can’t start: ${error.message}`);
  process.exit(1);
});

if (!values.quiet) console.log(`Address   ${server.address}\n${HOW_TO_LOG_IN}`);

// `once` leaves a second signal of the same kind its default effect, so a close that hangs can
// still be cut short.
for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => {
    server.close().then(() => process.exit(0));
  });
}
