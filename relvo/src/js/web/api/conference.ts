import { Socket } from '../data-handle/main';

/** Audio and video meetings. */
export class Conference extends Socket {}
