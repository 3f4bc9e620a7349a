import type { Hub, Link } from './hub';
import type { Device } from './world/sessions';
import type { World } from './world/world';

/** Why a device is sent off: by another login or device, or because of its account. */
export type KickReason = keyof typeof KICKS;

const COMMON_NOTICE = '1003';
const PASS_THROUGH = '10024';
const KICKED = '1007';

/** For each reason, the command of the notice and the number that stands for the reason in it. */
const KICKS = {
  elsewhere: [COMMON_NOTICE, '2'],
  pushedOff: [COMMON_NOTICE, '3'],
  passwordChanged: [PASS_THROUGH, '1'],
  disabled: [PASS_THROUGH, '2'],
  deleted: [PASS_THROUGH, '3'],
  passwordForced: [PASS_THROUGH, '4'],
  corpDisabled: [PASS_THROUGH, '7'],
} as const;

/** An administrator, who has no device that anybody would know. */
const ADMINISTRATOR: Device = { type: '6', id: '' };

/** Tells a device why it has to go. `by` is the device that caused it. */
export function announceKick(link: Link, reason: KickReason, by: Device = ADMINISTRATOR): void {
  const [command, number] = KICKS[reason];
  const content = { event: number, dev_type: by.type };
  const notice_data = JSON.stringify({ deviceid: by.id });
  const push =
    command === COMMON_NOTICE
      ? { notice_type: number, notice: { content }, notice_data }
      : { notice: JSON.stringify({ protocol: KICKED, content }), notice_data };
  link.socket.emit(command, push);
}

/** Sends a device off and takes its tokens back. */
export function kick(
  { world, hub }: { world: World; hub: Hub },
  link: Link,
  reason: KickReason,
  by: Device,
): void {
  announceKick(link, reason, by);
  hub.remove(link);
  world.sessions.end(link.session);
}
