import type { Call } from './handler';
import type { Hub } from './hub';
import type { Fields } from './wire/fields';
import { SYSTEM_APP } from './world/apps';
import { withApp } from './world/messages';
import type { Session } from './world/sessions';
import type { World } from './world/world';

/** A notice that isn't kept: who is offline never hears of it. */
export function passThrough(hub: Hub, uid: string, protocol: string, content: Fields): void {
  hub.push(uid, '10024', { notice: JSON.stringify({ protocol, content }), notice_data: '{}' });
}

/** Somebody read or changed a conversation on one device: the others ask for its line again. */
export function tellOtherDevices({ hub, me, session }: Call, kind: string, id: string): void {
  hub.push(me.uid, '10019', { conversation_id: id, conversation_type: kind }, session);
}

/** Longer notices come without their text, and clients fetch it like any message. */
const LONGEST_IN_PUSH = 2000;
const KEPT_NOTICES = 200;

/** A notice of the server itself, to all devices of a user. */
export function notify(
  { world, hub }: { world: World; hub: Hub },
  uid: string,
  protocol: string,
  content: Fields,
  except?: Session,
): void {
  const time = world.now();
  const body = JSON.stringify({ protocol, content });
  const { messages } = withApp(world, SYSTEM_APP, uid);
  const message = {
    id: world.messageIds.next(time),
    clientId: '0',
    from: SYSTEM_APP,
    type: '0',
    body,
    order: (messages.at(-1)?.order ?? 0) + 1,
    time,
    explicitFlag: 0,
    mentions: [],
    status: '1',
    changed: time,
    audience: [uid],
    readers: new Set<string>(),
  };
  messages.push(message);
  if (messages.length > KEPT_NOTICES) messages.splice(0, messages.length - KEPT_NOTICES);
  const push = {
    from_app_id: SYSTEM_APP,
    srv_msg_id: message.id,
    push_msg: body.length > LONGEST_IN_PUSH ? '' : body,
  };
  hub.push(uid, '10012', push, except);
}
