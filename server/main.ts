import { parseArgs } from 'node:util';
import { SAMPLE, startServer } from './index';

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
});

if (!values.quiet) {
  console.log(`Messaging server  ${server.address}
Sample account    ${SAMPLE.account}
Password          ${SAMPLE.password}
Phone             +${SAMPLE.areaCode} ${SAMPLE.phone}
SMS code          ${SAMPLE.smsCode}`);
}

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => {
    server.close().then(() => process.exit(0));
  });
}
