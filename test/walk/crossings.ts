import { lastFaults } from './calm';
import type { Device } from './device';
import type { Hands } from './hands';
import type { Others, Place } from './others';

/** As long as somebody waits for what he has just done elsewhere. */
const SEEN_WITHIN = { timeout: 10_000 };

/** What mustn't happen, whatever the line does. */
export class Fault extends Error {}

interface Crossing {
  here: Hands;
  there: Hands;
  others: Others;
  /** Somebody with whom there was much to talk about. */
  friend: Place;
  group: Place;
  stranger: Place;
}

async function expectSoon(device: Device, fault: string, check: () => Promise<boolean>) {
  const [found] = await lastFaults([device], async () => ((await check()) ? [] : [fault]));
  if (found) throw new Fault(found);
}

/** What the user and others do while answers are late, so that news overtakes them. */
export function crossings({ here, there, others, friend, group, stranger }: Crossing) {
  const { line } = here.device;
  const isShown = async (hands: Hands, text: string) => {
    const message = hands.device.messages.filter({ hasText: text });
    await message.waitFor(SEEN_WITHIN);
    return message;
  };

  return {
    'opens a stranger, and writes to a friend': async () => {
      await line.whileLate(async () => {
        await here.open(stranger);
        await here.open(friend);
        await here.type();
      });
      await expectSoon(here.device, 'The window has left the friend', async () => {
        await here.type(1);
        return here.device.isOpen(friend.id);
      });
      await here.send();
    },
    'opens a stranger, and writes before he is there': async () => {
      await here.open(friend);
      await line.whileLate(async () => {
        await here.open(stranger);
        await here.send();
      });
    },
    'writes while an older page is loading': async () => {
      await here.open(friend);
      await here.device.messages.first().waitFor();
      await line.whileLate(async () => {
        await here.scrollUp();
        await here.send();
      });
      const stroke = await here.device.lastStroke();
      await expectSoon(here.device, `${stroke} is out of sight`, () =>
        here.device.messages.filter({ hasText: stroke }).isVisible(),
      );
    },
    'marks there what he corrects here': async () => {
      await Promise.all([here.open(group), there.open(group)]);
      await here.send();
      const message = await isShown(there, await here.device.lastStroke());
      await there.device.line.whileLate(async () => {
        await there.mark(message);
        await here.correct();
        await isShown(there, await here.device.lastStroke());
      });
      await message.filter({ hasText: '已标记' }).waitFor(SEEN_WITHIN);
      await there.mark(message);
    },
    'reads there, and somebody goes on writing': async () => {
      await others.writeTo(friend);
      await line.whileLate(async () => {
        await there.open(friend);
        await there.open(group);
        await others.writeTo(friend);
      });
    },
    'looks at a group while it changes': () =>
      line.whileLate(async () => {
        await here.open(group);
        await others.rename(group);
        await others.move(group);
      }),
    'removes there what he writes here': async () => {
      await here.open(friend);
      await here.type();
      await there.remove(friend);
    },
    'removes somebody who writes again': () =>
      line.whileLate(async () => {
        await here.remove(friend);
        await others.writeTo(friend);
      }),
    'looks at his contacts while somebody writes': async () => {
      await here.open(group);
      await here.send();
      await isShown(here, await here.device.lastStroke());
      await here.device.showContacts();
      const { srv_msg_id } = await others.writeTo(group);
      await here.device.hear(srv_msg_id);
      await here.device.showChats();
      await expectSoon(here.device, 'What is in sight stays unread', async () =>
        others.isRead(group),
      );
    },
  } satisfies Record<string, () => Promise<void>>;
}
