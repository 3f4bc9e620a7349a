export * from './client-items';
export * from './direction';
export * from './html';
export * from './items';
export * from './kinds';
export * from './message-record';
export * from './summary';
export * from './tips';
