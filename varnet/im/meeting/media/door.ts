import type { ConferenceBase } from './types';

declare global {
  /** The media client of the page's one meeting. */
  var _conferenceBase: ConferenceBase | undefined;
}

export function conferenceBase(): ConferenceBase {
  if (!globalThis._conferenceBase) throw new Error('The page has no media client');
  return globalThis._conferenceBase;
}
