import { Socket } from '../data-handle/main';

/** Groups, their members and their messages. */
export class Group extends Socket {}
