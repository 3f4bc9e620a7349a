import { perWorld } from './per-user';
import type { World } from './world';

/** What the administrators of an organisation chose for everybody. */
const defaults = () => ({
  corp_conf: {
    water_mark: '0',
    water_mark_conf: { blind: '' },
    data_no_landing: '0',
    sms_notice: '1',
    call_notice: '0',
    notice_text: '短信由企业统一付费',
  },
  /** Three hits within a minute mute a sender for ten. */
  sensitive_conf: {
    sensitive_switch: '1',
    punishment_type: '2',
    punishment_conf: { block_seconds: '600', trigger_seconds: '60', trigger_times: '3' },
  },
  conference_conf: { max_user: 50 },
  fold_conf: { switch: 0, white_list: [], oa_channel: { name: '订阅号消息', logo_media_id: '' } },
  switch_conf: { emoji_reaction: 1 },
});

const configs = perWorld(() => new Map<string, ReturnType<typeof defaults>>());

export function corpConfigOf(world: World, cid: string): ReturnType<typeof defaults> {
  const known = configs(world).get(cid) ?? defaults();
  configs(world).set(cid, known);
  return known;
}
