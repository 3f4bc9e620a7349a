export * from './constants';
export * from './events';
export * from './screens';
export * from './talk';
