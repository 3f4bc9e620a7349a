import type { InitSockets } from 'relvo';

/** What the data source asks of the messaging client. */
export type Io = Pick<InitSockets, 'search' | 'user' | 'contacts' | 'cloudContacts' | 'group'>;

/** Operations answer their result, and hand it to a callback where there is one. */
export type Show<Value> = (value: Value) => void;

/** Look-ups name the picker by this, and so leave out what it doesn't show. */
export const SCENE = 'tree_ferrow';
