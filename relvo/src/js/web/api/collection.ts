import { Socket } from '../data-handle/main';

/** Favourites. */
export class Collection extends Socket {}
