import { perUser } from './per-user';

/** The users whose messages somebody doesn't want to miss: user id -> organisation id. */
export const followsOf = perUser(() => new Map<string, string>(), 'follows');
