export * from './alias';
export * from './app';
export * from './fold';
export * from './group';
export * from './mark-users';
export * from './names';
export * from './session';
export * from './user';
