import { Socket } from '../data-handle/main';

/** What can be done to a message that was sent. */
export class Msg extends Socket {}
