import type { ConferenceBase } from './types';

declare global {
  /** The page's media client. There is one for all meetings. */
  var _conferenceBase: ConferenceBase | undefined;
}

export function conferenceBase(): ConferenceBase {
  if (!globalThis._conferenceBase) throw new Error('The page has no media client');
  return globalThis._conferenceBase;
}
