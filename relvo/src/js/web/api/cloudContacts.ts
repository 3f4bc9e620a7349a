import { Socket } from '../data-handle/main';

/** External contacts and the clouds they belong to. */
export class CloudContacts extends Socket {}
