import { cloneDeep } from 'lodash-es';
import { Const } from '../../api/const';
import type { Endpoint, Fields } from '../../api/endpoints';
import { importModule, page } from '../page';
import { encoded } from './if-text';

/** All that is known of a request before it is sent. */
export interface Description extends Fields {
  url: string;
  data: Fields;
  pathname: string;
  apiName: string;
  host: string;
  apiConfig: Endpoint & { _name: string };
}

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

const memberOf = (table: unknown, name: string): unknown =>
  isObject(table) && Object.hasOwn(table, name) ? Reflect.get(table, name) : undefined;

const isEndpoint = (value: unknown): value is Endpoint =>
  typeof memberOf(value, 'uri') === 'string';

/** The endpoint of a key. Each site's table is a module that the first of its keys loads. */
async function endpointOf(key: string): Promise<Endpoint> {
  const [site = '', group = '', member = ''] = key.split('.');
  const name = `__${site}`;
  let table: unknown;
  try {
    page.System?.config({ modules: { [name]: `tamsel-host:${site}.js` } });
    table = await importModule(name);
  } catch {
    throw `不存在模块的组件:${key}`;
  }
  const endpoint = memberOf(memberOf(table, group), member);
  if (!isEndpoint(endpoint)) throw `${key}:不存在此api接口配置!`;
  return endpoint;
}

/** Settings apply to a site, to one of its groups or to one key: the closest comes last. */
function levelsOf(key: string): string[] {
  const [site = '', group = ''] = key.split('.');
  return [site, `${site}.${group}`, key];
}

const layered = (all: Fields, byLevel: Record<string, Fields>, key: string): Fields =>
  Object.assign({}, all, ...levelsOf(key).map((level) => byLevel[level]));

function originOf(key: string, { addrType = '' }: Endpoint): string {
  const { keyUrl, addrTypeUrl, url } = Const;
  const [site = '', group = ''] = levelsOf(key);
  const set = [keyUrl[key], addrTypeUrl[addrType], keyUrl[group], keyUrl[site], url].find(Boolean);
  if (set) return set;
  // The services' usual port, whatever port the page itself has.
  const { protocol = 'http:', hostname = 'localhost' } = page.location ?? {};
  return `${protocol}//${hostname}:82`;
}

/** Describes the request of a key. Fails with a text when there is no such endpoint. */
export async function getConfig(key: string, data: Fields = {}): Promise<Description> {
  const endpoint = await endpointOf(key);
  const { uri, ...own } = endpoint;
  const { data: common, ...standard } = Const.pConfig;
  const host = originOf(key, endpoint);
  const fields = layered(Const.data, Const.keyData, key);
  return {
    ...standard,
    ...layered(Const.ajaxConfig, Const.keyAjaxConfig, key),
    ...own,
    url: `${host}/${uri}`,
    data: encoded({ ...common, ...own.data, ...fields, ...data }),
    pathname: uri,
    apiName: key,
    host,
    apiConfig: { ...cloneDeep(endpoint), _name: key },
  };
}
