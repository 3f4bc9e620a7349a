import { Socket } from '../data-handle/main';

/** The conversation list. */
export class SessionList extends Socket {}
