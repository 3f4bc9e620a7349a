/*
 * Serves the messages of apps and of channels, which gather several feeds under one app.
 * `channelFields` describes the filters with what waits in each, and the endpoint applies the
 * filter that a client chose. Both rely on `feedOf` to tell a message's feed and status, so counts
 * and filtered lists go by the same reading.
 */
import { findApp } from '../access';
import { counts } from '../delivery';
import type { Call, Endpoints } from '../handler';
import { pulledPage } from '../pull';
import { type Fields, text } from '../wire/fields';
import { type App, feedOf, HANDLED, PENDING } from '../world/apps';
import { withApp } from '../world/messages';

const EVERYTHING = '0';

/** The filters that clients offer for a channel, with what waits in each. */
export function channelFields({ world, me }: Call, { id, feeds }: App): Fields {
  // Apps without feeds get empty texts here, not empty lists.
  if (!feeds) return { channel_apps: '', channel_config: '' };
  const states = withApp(world, id, me.uid).messages.map(feedOf);
  const channel_apps = feeds.map((feed) => {
    // With three messages of a feed, two of them pending, its first filter shows 2; the handled
    // one shows 0 whatever there is.
    const waiting = states.filter(({ app, status }) => app === feed.id && status === PENDING);
    return {
      app_id: feed.id,
      channel_id: id,
      name: feed.name,
      app_config: [
        { key: PENDING, val: '待处理', type: '1', count: String(waiting.length) },
        { key: HANDLED, val: '已处理', type: '0', count: '0' },
      ],
    };
  });
  const channel_config = [
    { key: PENDING, val: '待处理' },
    { key: HANDLED, val: '已处理' },
    // Clients begin with the first filter, and expect the last to show everything.
    { key: EVERYTHING, val: '全部' },
  ];
  return { channel_apps, channel_config };
}

export const endpoints: Endpoints = {
  /** Newest first, unlike the socket's pulls; of a channel, what its filters let through. */
  'im/worktable/getAppMsg': (input, call) => {
    // With a channel, `app_id` names a feed inside it; without one, `app_id` is the app itself and
    // no feed is filtered.
    const channel = text(input.channel_id);
    const conversation = withApp(
      call.world,
      findApp(call, channel || input.app_id).id,
      call.me.uid,
    );
    const feed = channel && text(input.app_id);
    // Either field may carry the status, the first taking precedence; none at all lets everything
    // through, like `EVERYTHING`.
    const status = text(input.app_msg_status) || text(input.app_msg_type);
    const found = pulledPage(call, conversation, input, (message) => {
      const stands = feedOf(message);
      const isOfFeed = !feed || stands.app === feed;
      return isOfFeed && (!status || status === EVERYTHING || stands.status === status);
    });
    // `toReversed` makes a copy, so the pulled array keeps its order.
    const datas = found.toReversed().map((message) => ({
      srv_msg_id: message.id,
      from_uid: message.from,
      msg_order: String(message.order),
      msg_type: message.type,
      msg_content: Buffer.from(message.body).toString('base64'),
      update_time: String(message.time),
      msg_total_user_num: counts(message).total,
      msg_read_user_num: counts(message).read,
    }));
    return { datas, timestamp: String(call.world.now()) };
  },
};
