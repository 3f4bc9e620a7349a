import type { EventEmitter } from 'node:events';

/**
 * What a class of ours has to look like: each member that Electron's own class has too is held to the
 * type that it has there, but for those that are named as different.
 */
export type Like<Ours, Theirs, Different extends keyof Ours = never> = Pick<
  Theirs,
  Exclude<keyof Ours & keyof Theirs, Different | keyof EventEmitter>
>;
