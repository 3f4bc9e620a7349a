export { Tamsel as default } from '../api/api';
export type { Fields } from '../api/endpoints';
export type { ApiKey } from '../api/keys';
