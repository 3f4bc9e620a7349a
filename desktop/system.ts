/** The host says which system it runs on, or plays for a test; this layer plays along. */
export { system } from '../host/system';
