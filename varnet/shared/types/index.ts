export type * from './app';
export type * from './company';
export type * from './file';
export type * from './group';
export type * from './message';
export type * from './picker';
export type * from './session';
export type * from './user';
