import { Socket } from '../data-handle/main';

/** What web apps may ask of the platform. */
export class Open extends Socket {}
