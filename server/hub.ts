import type { Socket } from 'socket.io';
import type { Fields } from './wire/fields';
import type { Session } from './world/sessions';

/** One device on the line: its socket, and the session it has logged in with. */
export interface Link {
  socket: Socket;
  session: Session;
}

/** The devices that are logged in at this moment. */
export class Hub {
  readonly #links = new Set<Link>();
  readonly #seen = new Set<string>();

  add(link: Link): void {
    this.#links.add(link);
    this.#seen.add(link.session.uid);
  }

  remove(link: Link): void {
    this.#links.delete(link);
  }

  of(uid: string): Link[] {
    return [...this.#links].filter((link) => link.session.uid === uid);
  }

  /** Whether somebody has been on the line since the server started. */
  hasSeen = (uid: string): boolean => this.#seen.has(uid);

  people = (): Set<string> => new Set([...this.#links].map(({ session }) => session.uid));

  /** Sends to every device of a user, but not to the one that caused the push. */
  push(uid: string, command: string, record: Fields, except?: Session): number {
    const links = this.of(uid).filter((link) => link.session.login !== except?.login);
    for (const link of links) link.socket.emit(command, record);
    return links.length;
  }

  /** Breaks the line as a failing network does: the client's own reconnection takes over. */
  drop(uid?: string): void {
    for (const link of this.#links) {
      if (uid === undefined || link.session.uid === uid) link.socket.conn.close(true);
    }
  }
}
