import { Socket } from '../data-handle/main';

/** One-to-one messages. */
export class Single extends Socket {}
