import { mapValues } from 'lodash-es';
import connect from 'socket.io-client';
import type { Rec } from '../../../types';
import { isRecord } from '../../../util/is-record';
import { wsProtocol } from '../../data-handle/socket';

/** An entry of an address list is a text, or a record around one. */
const addressText = (entry: unknown) => String((isRecord(entry) ? entry.address : entry) ?? '');

const addressTexts = (list: unknown): string[] =>
  Array.isArray(list) ? list.map(addressText).filter(Boolean) : [];

/** Every socket address of a token record, with the address configuration that came beside it. */
function candidates({ addr_table }: Rec): Map<string, Rec> {
  const found = new Map<string, Rec>();
  for (const entry of Array.isArray(addr_table) ? addr_table : []) {
    const addrConf: unknown = entry?.addr_conf;
    if (!isRecord(addrConf)) continue;
    for (const address of addressTexts(addrConf.srv_conn)) found.set(address, addrConf);
  }
  return found;
}

/** Tries all addresses at the same time. Gives the first that connects, or nothing. */
function race(addresses: string[]): Promise<string | undefined> {
  return new Promise((resolve) => {
    let running = addresses.length;
    const finish = (winner?: string) => {
      for (const probe of probes) probe.close();
      resolve(winner);
    };
    const probes = addresses.map((address) => {
      const options = { transports: ['websocket'], reconnection: false, forceNew: true };
      const probe = connect(wsProtocol(address), options);
      probe.on('connect', () => finish(address));
      probe.on('connect_error', () => {
        probe.close();
        running -= 1;
        if (running === 0) finish();
      });
      return probe;
    });
    if (running === 0) finish();
  });
}

const hostOf = (address: string) =>
  /^\[.*?\]|^[^:/]*/.exec(address.replace(/^(\w+:)?\/\//, ''))?.[0] ?? '';

/** Servers behind the same host as the socket are listed by this placeholder. */
function fillHost(value: unknown, host: string): unknown {
  if (typeof value === 'string') return value.replace('<COND_IP>', () => host);
  if (Array.isArray(value)) return value.map((item) => fillHost(item, host));
  return isRecord(value) ? mapValues(value, (field) => fillHost(field, host)) : value;
}

interface Winner {
  address: string;
  /** As the server sent it, but for the placeholder. */
  addrConf: Rec;
  /** The same with every entry reduced to its text. */
  addresses: Record<string, string[]>;
}

/** The fastest socket address that a token record offers, and the servers that go with it. */
export async function fastestAddress(token: Rec): Promise<Winner | undefined> {
  const offered = candidates(token);
  const address = await race([...offered.keys()]);
  if (address === undefined) return undefined;
  const addrConf = mapValues(offered.get(address), (list) => fillHost(list, hostOf(address)));
  return { address, addrConf, addresses: mapValues(addrConf, addressTexts) };
}
