import { Socket } from '../data-handle/main';

/** The organisation: departments, posts and who stands where. */
export class Contacts extends Socket {}
