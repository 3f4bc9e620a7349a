/*
 * Merges the tables of all domains into one lookup for commands, one for open endpoints and one
 * for the other endpoints. The merging happens once, when the module loads, so a handler must be
 * in its domain's exported table by then. The first two tables are exported whole, while the last
 * is reached through endpointOf, which adds a fallback.
 */
import { echo } from '../echo';
import type { Commands, Endpoints, OpenEndpoints } from '../handler';
import * as administration from './administration';
import * as approvals from './approvals';
import * as apps from './apps';
import * as calls from './calls';
import * as cards from './cards';
import * as channels from './channels';
import * as config from './config';
import * as conversations from './conversations';
import * as directory from './directory';
import * as emoji from './emoji';
import * as external from './external';
import * as favourites from './favourites';
import * as files from './files';
import * as groupLife from './group-life';
import * as groupMembers from './group-members';
import * as groupSettings from './group-settings';
import * as groups from './groups';
import * as login from './login';
import * as marks from './marks';
import * as mediaRooms from './media-rooms';
import * as meetings from './meetings';
import * as messageChanges from './message-changes';
import * as messages from './messages';
import * as pages from './pages';
import * as password from './password';
import * as profile from './profile';
import * as search from './search';
import * as signOn from './sign-on';
import * as train from './train';
import * as updates from './updates';
import * as users from './users';
import * as workState from './work-state';

/**
 * All tables are optional, since a domain may answer just one kind of request. The names have to
 * equal those of the exports, as the imported modules themselves are used as domains.
 */
interface Domain {
  commands?: Commands;
  endpoints?: Endpoints;
  openEndpoints?: OpenEndpoints;
}

/** One file for each field of work; each exports what it answers. */
const domains: Domain[] = [
  administration,
  approvals,
  apps,
  calls,
  cards,
  channels,
  config,
  conversations,
  directory,
  emoji,
  external,
  favourites,
  files,
  groupLife,
  groupMembers,
  groupSettings,
  groups,
  login,
  marks,
  mediaRooms,
  meetings,
  messageChanges,
  messages,
  pages,
  password,
  profile,
  search,
  signOn,
  train,
  updates,
  users,
  workState,
];

/** Without a prototype, so that only what a file exported has a name. */
const gather = <Table extends object>(tables: (Table | undefined)[]): Table =>
  Object.assign(Object.create(null), ...tables);

/**
 * Object.assign lets later tables overwrite earlier ones, so if two domains export the same key,
 * the one further down in `domains` answers.
 */
export const commands = gather(domains.map((domain) => domain.commands ?? {}));
export const openEndpoints = gather(domains.map((domain) => domain.openEndpoints ?? {}));

const endpoints: Endpoints = gather(domains.map((domain) => domain.endpoints ?? {}));
/**
 * A registered handler comes first; isEchoed is asked only about paths without one. Undefined
 * means that nothing answers the path.
 */
export const endpointOf = (path: string): Endpoints[string] | undefined =>
  endpoints[path] ?? (administration.isEchoed(path) ? echo : undefined);
