export * from './cluster';
export * from './contacts';
export * from './search';
