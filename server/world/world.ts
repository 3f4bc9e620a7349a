import type { App } from './apps';
import type { Corp, Dept, User } from './directory';
import { Files } from './files';
import type { Group } from './groups';
import { MessageIds } from './ids';
import { Logins } from './logins';
import type { Conversation } from './messages';
import { Sessions } from './sessions';

export type { Corp, Dept, User } from './directory';

interface WorldOptions {
  /** Seconds for which an access token holds. */
  tokenLifetime: number;
  /** The code of every SMS; without it each one gets its own. */
  smsCode?: string;
}

/**
 * Everything that the server knows, in memory. What a single domain keeps for each user isn't here
 * but beside its handlers, see `perUser`.
 */
export class World {
  readonly corps = new Map<string, Corp>();
  readonly depts = new Map<string, Dept>();
  readonly users = new Map<string, User>();
  readonly groups = new Map<string, Group>();
  readonly apps = new Map<string, App>();
  readonly conversations = new Map<string, Conversation>();
  readonly messageIds = new MessageIds();
  readonly files = new Files();
  readonly sessions: Sessions;
  readonly logins: Logins;
  /** Most members of organisations that one request may name. Clients learn it from the answers. */
  membersAtOnce = 500;

  constructor(options: WorldOptions) {
    this.sessions = new Sessions(() => this.now(), options.tokenLifetime);
    this.logins = new Logins(() => this.now(), options.smsCode);
  }

  /** Server time in seconds. */
  now(): number {
    return Math.floor(Date.now() / 1000);
  }
}
