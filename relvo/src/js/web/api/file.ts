import { Socket } from '../data-handle/main';

/** Files: upload, addresses and recognition. */
export class File extends Socket {}
