import { Socket } from '../data-handle/main';

/** The apps of the workbench. */
export class Workbench extends Socket {}
