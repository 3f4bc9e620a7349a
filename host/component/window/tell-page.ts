import type { Notices } from '../../channel';
import type { Page } from '../../types';

type Value<Channel extends keyof Notices> = Notices[Channel] extends undefined
  ? []
  : [Notices[Channel]];

/** Sends a page a notice; false when the page has gone. */
export function tellPage<Channel extends keyof Notices>(
  page: Page | undefined,
  channel: Channel,
  ...value: Value<Channel>
): boolean {
  if (!page || page.isDestroyed()) return false;
  page.send(channel, ...value);
  return true;
}
