export * from './group';
export { MaskMin } from './mask-min';
export * from './msg';
export * from './sessionList';
export * from './user';
