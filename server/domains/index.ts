import type { Commands, Endpoints, OpenEndpoints } from '../handler';
import * as conversations from './conversations';
import * as directory from './directory';
import * as external from './external';
import * as files from './files';
import * as groupManagement from './group-management';
import * as groups from './groups';
import * as login from './login';
import * as messages from './messages';
import * as users from './users';

interface Domain {
  commands?: Commands;
  endpoints?: Endpoints;
  openEndpoints?: OpenEndpoints;
}

/** One file for each field of work; each exports what it answers. */
const domains: Domain[] = [
  login,
  users,
  directory,
  external,
  files,
  messages,
  conversations,
  groups,
  groupManagement,
];

export const commands: Commands = Object.assign({}, ...domains.map((domain) => domain.commands));
export const endpoints: Endpoints = Object.assign({}, ...domains.map((domain) => domain.endpoints));
export const openEndpoints: OpenEndpoints = Object.assign(
  {},
  ...domains.map((domain) => domain.openEndpoints),
);
