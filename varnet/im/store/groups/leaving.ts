/**
 * Groups that the user is leaving or dissolving here. The server's notices about them are no news
 * to him.
 */
export const leaving = new Set<string>();
