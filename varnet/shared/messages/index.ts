export * from './client-items';
export * from './html';
export * from './message-record';
export * from './summary';
export * from './tips';
export * from './wire-items';
