import { perUser } from './per-user';

/** An application of the workbench, which may also write to users. */
export interface App {
  id: string;
  name: string;
  description: string;
  /** File id of the picture. */
  logo: string;
  /** Path of the page on this server; empty for an application that only writes. */
  page: string;
  /** Stands in the navigation column. */
  pinned: boolean;
}

/** The application in whose name the server sends its own notices. */
export const SYSTEM_APP = '1';

/** Things to do in an application: application id -> number. */
export const badgesOf = perUser(() => new Map<string, number>());
