import { omit, toString as toText } from 'lodash-es';
import type { CallHandle } from '../../../types';
import { recordOf, type TransportCall, fetchParam as transport } from '../../../util/fetch';
import { guid } from '../../../util/guid';
import { toPlainObject } from '../../../util/to-plain-object';
import { within } from '../../../util/within';
import { geData } from '../../data-handle/main';

/** The server's address sets that answer HTTP. */
type HostType = 'web_client' | 'web_go' | 'web_open';

interface HostCall extends Omit<TransportCall, 'host'> {
  hostType?: HostType;
  /** An address of the caller's own, in place of the login's. */
  host?: string;
}

/** Sends one HTTP request to the first address that the login gave for this type. */
export function fetchParam({
  hostType = 'web_client',
  host,
  ...call
}: HostCall): CallHandle<unknown> {
  const { addrConf } = geData;
  return transport({
    ...call,
    host: host || (addrConf[hostType]?.[0] ?? addrConf.web_client?.[0]),
  });
}

/** Who asks, from which device: the head of every HTTP body. The caller's fields go over it. */
export class ReqConfig {
  trans_id = guid();
  access_token = geData.access_token;
  uid = geData.uid;
  cid = geData.cid;
  client_ver = geData.client_ver;
  dev_type = geData.dev_type;
  client_umid = geData.client_umid;

  constructor(data?: object) {
    Object.assign(this, data);
  }
}

type Fields<Name extends string> = { [Field in Name]?: unknown };

/** What a caller may send: the endpoint's own fields, and common ones in place of the session's. */
export type EndpointData<Name extends string> = Fields<Name | keyof ReqConfig>;

interface EndpointRow<Name extends string> {
  path: string;
  /** "web_client" unless told. */
  host?: HostType;
  /** Finds the address in the caller's data, for calls to servers that no login has given. */
  address?: (data: EndpointData<Name>) => unknown;
  /** POST unless told. */
  method?: 'GET';
  /** A JSON body in place of a form. One that holds a file is multipart anyway. */
  json?: true;
  /** Default values. The caller's fields replace them, even with an empty value. */
  before?: Fields<Name>;
  /** Fields computed from the caller's. They replace the caller's own. */
  after?: (data: EndpointData<Name>) => object;
  /** Common fields that the server must not get. */
  without?: readonly (keyof ReqConfig)[];
  /** The server answers with an address as text: it becomes `url` of a record. */
  givesUrl?: true;
}

/** A network's login page comes as text too, and is no answer. */
function urlRecord(answer: unknown): unknown {
  if (typeof answer !== 'string') return answer;
  const url = answer.trim();
  return /[<\s]/.test(url) ? undefined : { err_code: '0', url };
}

/** Sends the common fields and the caller's, and gives the server's record or that of a failure. */
type Endpoint<Name extends string> = (data?: EndpointData<Name>) => CallHandle;

function endpoint<Name extends string>(row: EndpointRow<Name>, timeout?: number): Endpoint<Name> {
  const { path: url, host: hostType, method = 'POST', json: isBodyJson, before, after } = row;
  const { address, without = [] } = row;
  const read = row.givesUrl && urlRecord;
  return (data = {}) => {
    const fields = toPlainObject(new ReqConfig({ ...before, ...data, ...after?.(data) }));
    const param = { method, isBodyJson, timeout, body: omit(fields, without) };
    const call = { url, param, explain: url };
    // If the caller names no address, the call fails. It must not go to the login's server instead.
    const answer = address
      ? transport({ ...call, host: toText(address(data)) })
      : fetchParam({ ...call, hostType });
    return recordOf(answer, read);
  };
}

/**
 * `changing<'group_id'>({ path: 'im/group/quitGroup' })` is the call that leaves a group. It has no end of its own,
 * since it may be done all the same.
 */
export const changing = <Name extends string = never>(row: EndpointRow<Name>): Endpoint<Name> =>
  endpoint(row);

const READING_MS = 30_000;
/** An answer that has begun may still stop half-way. A megabyte gets through at 10 KB a second. */
const WHOLE_ANSWER_MS = 120_000;

interface ReadingRow<Name extends string> extends EndpointRow<Name> {
  /** The server has to work for the answer, and may be silent until the end: it reads a picture, or turns pages. */
  isWork?: true;
}

/** For what changes nothing at the server: it ends when nothing comes, so that it can be asked again. */
export function reading<Name extends string = never>(row: ReadingRow<Name>): Endpoint<Name> {
  const ask = endpoint(row, row.isWork ? undefined : READING_MS);
  return (data) => {
    const call = ask(data);
    const answer = within(WHOLE_ANSWER_MS, call, call.abort);
    return Object.assign(answer, { abort: call.abort });
  };
}

type Post = (path: string, data?: EndpointData<string>) => CallHandle;

// Whoever calls these by path may change something by it.
export const fetchPost: Post = (path, data) => changing<string>({ path })(data);
export const webGoFetch: Post = (path, data) =>
  changing<string>({ path, host: 'web_go', json: true })(data);
export const webOpenFetch: Post = (path, data) =>
  changing<string>({ path, host: 'web_open', json: true })(data);
