export * from './cloudContacts';
export * from './contacts';
export * from './group';
export { type FieldNames, MaskMin } from './mask-min';
export * from './msg';
export * from './sessionList';
export * from './user';
