import { codeError } from '../helpers/decorator-tool';
import type { MonitorEntry, Rec } from '../types';
import type { RequestParam } from '../util/fetch';
import { isRecord } from '../util/is-record';
import { toPlainObject } from '../util/to-plain-object';
import { Application } from '../web/api/application';
import { CloudContacts } from '../web/api/cloudContacts';
import { Collection } from '../web/api/collection';
import { Conference } from '../web/api/conference';
import { Contacts } from '../web/api/contacts';
import { Corp } from '../web/api/corp';
import { File } from '../web/api/file';
import { Group } from '../web/api/group';
import { Login } from '../web/api/login';
import { Msg } from '../web/api/msg';
import { Open } from '../web/api/open';
import { Schedule } from '../web/api/schedule';
import { Search } from '../web/api/search';
import { SessionList } from '../web/api/sessionList';
import { Single } from '../web/api/single';
import { User } from '../web/api/user';
import { Workbench } from '../web/api/workbench';
import { GeData, geData, InitGeData, socketSymbol } from '../web/data-handle/main';
import { Notice, type NoticeOn } from '../web/data-handle/notice';
import { type Link, SocketLink } from '../web/data-handle/socket';
import { fetchParam } from '../web/fetch/config';

const lostByItself = (reason: unknown) => reason !== 'io client disconnect';

const rootEvents: MonitorEntry[] = [
  { name: 'ToConnect', protocol: { key: 'connect' }, explain: '成功' },
  { name: 'ToConnectError', protocol: { key: 'connect_error' }, explain: '失败' },
  { name: 'ToEvent', protocol: { key: 'event' }, explain: '错误' },
  {
    name: 'ToDisconnect',
    protocol: { key: 'disconnect', condition: lostByItself },
    explain: '断开',
  },
  { name: 'ToReconnect', protocol: { key: 'reconnect' }, explain: '成功重连' },
  { name: 'ToReconnecting', protocol: { key: 'reconnecting' }, explain: '正在重连' },
  { name: 'ToReconnectError', protocol: { key: 'reconnect_error' }, explain: '重连失败' },
  { name: 'ToReLogon', explain: '成功重登' },
  { name: 'ToReLogoning', explain: '正在重登' },
  { name: 'ToReLogonError', explain: '重登失败' },
];

/** The client object: one link to the messaging server, and all that can be asked and heard over it. */
export class InitSockets {
  host = '';
  readonly monitor = rootEvents;
  readonly [socketSymbol] = new SocketLink(this);

  declare readonly ToConnect: NoticeOn;
  declare readonly ToConnectError: NoticeOn;
  declare readonly ToEvent: NoticeOn;
  declare readonly ToDisconnect: NoticeOn<string>;
  declare readonly ToReconnect: NoticeOn<number>;
  declare readonly ToReconnecting: NoticeOn<number>;
  declare readonly ToReconnectError: NoticeOn;
  /** Logged on, for the first time or again: what waited goes on. `login.whenLoggedOn()` is its promise. */
  declare readonly ToReLogon: NoticeOn;
  declare readonly ToReLogoning: NoticeOn;
  declare readonly ToReLogonError: NoticeOn;

  readonly login: Login;
  readonly single: Single;
  readonly group: Group;
  readonly contacts: Contacts;
  readonly sessionList: SessionList;
  readonly user: User;
  readonly file: File;
  readonly search: Search;
  readonly schedule: Schedule;
  readonly collection: Collection;
  readonly workbench: Workbench;
  readonly application: Application;
  readonly msg: Msg;
  readonly corp: Corp;
  readonly cloudContacts: CloudContacts;
  readonly conference: Conference;
  readonly open: Open;

  constructor({ url }: { url?: string } = {}) {
    if (url) this.url(url);
    const props = { socket: this[socketSymbol], [GeData]: new InitGeData() };
    new Notice({ ...props, monitor: this.monitor, self: this });

    // Pushes reach the facades in the order in which they stand here.
    this.login = new Login(props);
    this.single = new Single(props);
    this.group = new Group(props);
    this.contacts = new Contacts(props);
    this.sessionList = new SessionList(props);
    this.user = new User(props);
    this.file = new File(props);
    this.search = new Search(props);
    this.schedule = new Schedule(props);
    this.collection = new Collection(props);
    this.workbench = new Workbench(props);
    this.application = new Application(props);
    this.msg = new Msg(props);
    this.corp = new Corp(props);
    this.cloudContacts = new CloudContacts(props);
    this.conference = new Conference(props);
    this.open = new Open(props);
  }

  get server_time(): number {
    return geData.server_time;
  }

  get uid(): string {
    return geData.uid;
  }

  get cid(): string {
    return geData.cid;
  }

  url(address: string): void {
    this.host = address;
  }

  /** Opens the link to a socket address, in place of the current one. */
  ws(address: string): void {
    this[socketSymbol].open(address);
  }

  close(): Link | false {
    return this[socketSymbol].close();
  }

  /** Hands the pushes of another socket to the same listeners. */
  ReOn(socket: Link): void {
    this[socketSymbol].bind(socket);
  }

  /** One HTTP call to any address, the server's own when none is given. */
  async fetch(url = '', param: RequestParam = {}): Promise<Rec> {
    const body = toPlainObject(param.body ?? {});
    const datas = await fetchParam({ host: url, param: { ...param, body } }).catch(codeError);
    const { err_code = '0', err_msg = '' } = isRecord(datas) ? datas : {};
    return { err_code, err_msg, datas };
  }
}
