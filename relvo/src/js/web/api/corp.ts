import { Socket } from '../data-handle/main';

/** Members and settings of organisations. */
export class Corp extends Socket {}
