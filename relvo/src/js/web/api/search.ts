import { Socket } from '../data-handle/main';

/** Search for people, groups, messages and apps. */
export class Search extends Socket {}
