export { isPlainName } from './folders';
export { MiniApp } from './mini-app';
export type { MiniAppStartParams } from './running';
