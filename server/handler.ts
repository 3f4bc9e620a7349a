import type { Hub } from './hub';
import type { Answer } from './wire/answer';
import type { Fields } from './wire/fields';
import type { UploadedFile } from './wire/uploaded-file';
import type { Session } from './world/sessions';
import type { User, World } from './world/world';

/** A request of somebody who may not have logged in. */
export interface Visit {
  world: World;
  hub: Hub;
  /** The addresses under which this caller reaches the server. */
  addresses: Addresses;
  files: UploadedFile[];
}

export interface Addresses {
  http: string;
  sockets: string[];
  /** Address of a stored file; empty for no file. */
  file(fid: string): string;
}

/** A request of a user whose token was checked. */
export interface Call extends Visit {
  me: User;
  session: Session;
}

type Handler<Context> = (
  input: Fields,
  context: Context,
) => Answer | undefined | Promise<Answer | undefined>;

/** Socket commands by number, answered to logged-in users only. */
export type Commands = Record<string, Handler<Call>>;
/** HTTP paths, answered to callers with a valid token only. */
export type Endpoints = Record<string, Handler<Call>>;
/** HTTP paths that need no token: the way to get one. */
export type OpenEndpoints = Record<string, Handler<Visit>>;
