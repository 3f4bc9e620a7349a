/*
 * Once a second, goes through the users that the hub lists and the items that each has put aside,
 * and sends a message from the calendar app for an item that has come due. The item itself carries
 * the mark that keeps the next round from sending it again. Starting gives back the function that
 * stops the timer.
 */
import { deliver } from './delivery';
import { wordsOf } from './hits';
import type { Hub } from './hub';
import { text } from './wire/fields';
import { body, TEXT, textItem } from './world/body';
import { type Later, laterOf } from './world/keepings';
import { withApp } from './world/messages';
import { CALENDAR } from './world/sample/apps';
import type { World } from './world/world';

const LOOK_MS = 1000;
const LONGEST = 60;

interface Place {
  world: World;
  hub: Hub;
}

/** What the message said that the user has put aside. */
function aboutOf({ world }: Place, { msg }: Later): string {
  const name = world.users.get(text(msg.sender_uid))?.name ?? '';
  const words = wordsOf(Buffer.from(text(msg.msg_content), 'base64').toString());
  return `提醒 · ${name}：${words.slice(0, LONGEST)}`;
}

function remind(place: Place, uid: string, item: Later): void {
  const { world } = place;
  const app = world.apps.get(CALENDAR);
  if (!app) return;
  const sender = { uid: app.id, cid: '0', name: app.name, avatar: app.logo };
  const said = body(TEXT, [textItem(aboutOf(place, item))], sender, world.now());
  deliver(place, withApp(world, app.id, uid), { from: app.id, type: TEXT, body: said });
}

/**
 * Reminds users of the messages that they have put aside. A user who is offline is reminded when he
 * is back.
 */
export function startReminders(place: Place): () => void {
  const timer = setInterval(() => {
    for (const uid of place.hub.people()) {
      for (const item of laterOf(place.world, uid).list) {
        // A `remind_at` of 0 never comes due. A time that passed while the user was away still
        // does, since nothing limits how late it may be.
        const isDue = item.remind_at > 0 && item.remind_at <= place.world.now();
        if (!isDue || item.done || item.isReminded) continue;
        // Marked before the sending, so an item gets one try, even if `remind` returns early for
        // want of the app.
        item.isReminded = true;
        remind(place, uid, item);
      }
    }
  }, LOOK_MS);
  return () => clearInterval(timer);
}
