import { guid } from 'relvo/guid';
import type { Fields } from './endpoints';

/** The addresses that the login gives, by kind; only the first of each counts. */
export type AddrConf = Record<string, readonly unknown[] | undefined>;

interface State {
  /** The options of every request, with the fields that all of them carry. */
  pConfig: Fields & { data: Fields };
  ajaxConfig: Fields;
  /** By level: a site, a site and group, or a whole key. So are the next ones. */
  keyAjaxConfig: Record<string, Fields>;
  data: Fields;
  keyData: Record<string, Fields>;
  url: string;
  keyUrl: Record<string, string>;
  addrTypeUrl: Record<string, string>;
  addrConf: AddrConf;
  /** Hears every result. */
  fetchCb?: (result: unknown) => unknown;
  /** Kept for the page: the library reads neither. */
  fetch: unknown;
  customConfig: Fields;
}

/** What the page has set. It counts from the next request on. */
export const Const: State = {
  pConfig: {
    dataType: 'json',
    type: 'post',
    timeout: 30_000,
    isBodyJson: true,
    data: { trans_id: guid },
  },
  ajaxConfig: {},
  keyAjaxConfig: {},
  data: {},
  keyData: {},
  url: '',
  keyUrl: {},
  addrTypeUrl: { client: '', go: '', open: '' },
  addrConf: {},
  fetch: false,
  customConfig: {},
};
