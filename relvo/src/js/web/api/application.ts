import { Socket } from '../data-handle/main';

/** Messages and notices of applications. */
export class Application extends Socket {}
