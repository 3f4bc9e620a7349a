import { basename } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Loss } from '../../server/script';
import { lastFaults, untilCalm } from './calm';
import { choices, type Scene } from './choices';
import type { Device } from './device';
import type { Hands } from './hands';
import type { Place } from './others';

/** Something to send. */
const FILE = fileURLToPath(new URL('../../settings.json', import.meta.url));
const MARKED = '已标记';

interface Crossing extends Scene {
  stranger: Place;
}

async function expectSoon(device: Device, fault: string, check: () => Promise<boolean>) {
  const [found] = await lastFaults([device], async () => ((await check()) ? [] : [fault]));
  if (found) throw new Error(found);
}

/** What the user and others do while answers are late, so that news overtakes them. It fails if something is wrong. */
export function crossings(scene: Crossing) {
  const { here, there, others, friend, group, project, stranger } = scene;
  const { line } = here.device;
  const isShown = async (hands: Hands, ...texts: string[]) => {
    let message = hands.device.messages;
    for (const hasText of texts) message = message.filter({ hasText });
    await message.waitFor();
    return message;
  };

  /** All that was late has come. */
  const expectToWriteTo = async ({ id, name }: Place) => {
    await untilCalm([here.device]);
    const before = await here.device.strokes();
    await here.type(1);
    const strokes = await here.device.strokes();
    if (strokes.length === before.length) throw new Error('What he types goes nowhere');
    if (!(await here.device.isOpen(id))) throw new Error(`The window has left ${name}`);
    await here.send();
  };

  /** A message that has been sent, and that both devices show. */
  const say = async (place: Place) => {
    await Promise.all([here.enter(place), there.enter(place)]);
    await here.send();
    const stroke = await here.device.lastStroke();
    const message = await isShown(here, stroke);
    await message.locator('.status-progress').waitFor({ state: 'detached' });
    return isShown(there, stroke);
  };

  /**
   * Changes during which the line breaks right after the request, which is a command's number or a
   * path. They must be done all the same, without an error message.
   */
  const deeds: readonly [what: string, request: string, run: () => Promise<unknown>][] = [
    ['corrects', '10017', () => say(friend).then(() => here.correct())],
    ['recalls', '10017', () => say(group).then(() => here.recall())],
  ];
  const whileItBreaks = deeds.flatMap(([what, request, run]) =>
    (['request', 'answer'] as const).map((lost) => {
      const take = async () => {
        await here.device.newFailures();
        await line.breakBehind(request, lost, run);
        await untilCalm([here.device, there.device]);
        const [failure] = await here.device.newFailures();
        if (failure) throw new Error(failure);
      };
      return [`${what}, and the ${lost} gets lost`, take] as const;
    }),
  );

  /** The line is back once the client has noticed. */
  const breakBehind = (request: string, lost: Loss, run: () => Promise<unknown>) =>
    line.breakBehind(request, lost, run, () => here.device.untilOffline());

  /** He is told of what got lost, and does it again. Then only the answer gets lost, and nobody is told of a failure. */
  const again = choices({
    ...scene,
    say: (place) => say(place).then(() => here.device.lastStroke()),
  }).map(([what, request, begin]) => {
    const take = async () => {
      const { choose, isSeen } = await begin();
      await line.whileQuick(async () => {
        await breakBehind(request, 'request', choose);
        await here.device.nextFailure();
        await breakBehind(request, 'answer', choose);
      });
      for (const { device } of [here, there]) {
        await expectSoon(device, `${device.name} doesn’t show it`, () => isSeen(device));
      }
      // What he did it in may still be open.
      await here.device.page.keyboard.press('Escape');
    };
    return [`${what}, and does it again`, take] as const;
  });

  /** For who waits for whatever he needs: a hurried hand would leave dialogs open. */
  const patient = {
    ...Object.fromEntries(again),
    'has heard of no other failure': async () => {
      await untilCalm([here.device]);
      const [failure] = await here.device.newFailures();
      if (failure) throw new Error(failure);
    },
    'sends files while the line breaks': async () => {
      await Promise.all([here.enter(project), there.enter(project)]);
      for (const [count, lost] of (['request', 'answer'] as const).entries()) {
        await breakBehind('file/upload', lost, () => here.device.drop(FILE));
        // Nobody else has it yet: that it failed is true. The one before, sent again later, stands below it.
        const file = here.device.message(basename(FILE)).filter({ hasText: '重试' });
        await file.getByText('重试').click();
        await there.device.message(basename(FILE)).nth(count).waitFor();
      }
    },
  } satisfies Record<string, () => Promise<void>>;

  const hurried = {
    // Must be the first: later, the list of messages can be scrolled, and moves when it is shown
    // again.
    'looks at his contacts while somebody writes': async () => {
      // The other device goes elsewhere, so that it doesn't read the message.
      await there.enter(friend);
      await here.enter(group);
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
    'opens a stranger, and writes to a friend': async () => {
      await line.whileLate(async () => {
        await here.open(stranger);
        await here.open(friend);
        await here.type();
      });
      await expectToWriteTo(friend);
    },
    'jumps to a message, and writes to a friend': async () => {
      await here.showMentions();
      await line.whileLate(async () => {
        await here.jump();
        await here.open(friend);
        await here.type();
      });
      await expectToWriteTo(friend);
    },
    'opens a stranger, and writes before he is there': async () => {
      await here.enter(friend);
      await line.whileLate(async () => {
        await here.open(stranger);
        await here.send();
      });
    },
    'writes while an older page is loading': async () => {
      await here.enter(friend);
      await here.device.messages.first().waitFor();
      await line.whileLate(async () => {
        await here.scrollUp();
        await here.send();
      });
      await untilCalm([here.device]);
      const stroke = await here.device.lastStroke();
      const message = here.device.messages.filter({ hasText: stroke });
      if (!(await message.isVisible())) throw new Error(`${stroke} is out of sight`);
    },
    'marks there what he corrects here': async () => {
      await Promise.all([here.enter(group), there.enter(group)]);
      await here.send();
      const stroke = await here.device.lastStroke();
      const message = await isShown(there, stroke);
      await there.device.line.whileLate(async () => {
        await there.mark(message);
        await isShown(here, stroke, MARKED);
        await here.correct();
        await isShown(there, await here.device.lastStroke());
      });
      await isShown(there, stroke, MARKED);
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
        await here.open(project);
        await others.move(project);
        const name = await others.rename(project);
        await here.device.row(project.id).getByText(name, { exact: true }).waitFor();
      }),
    'removes there what he writes here': async () => {
      await here.enter(friend);
      await here.type();
      await there.remove(friend);
      await untilCalm([here.device, there.device]);
      const stroke = await here.device.lastStroke();
      const draft = await here.device.draftOf(friend.id);
      if (!draft.includes(stroke)) throw new Error(`${stroke} is gone`);
    },
    'removes somebody who writes again': async () => {
      await line.whileLate(async () => {
        await here.remove(friend);
        await others.writeTo(friend);
      });
      // Until the server has answered, the conversation is open, and then closes under whoever types in it.
      await untilCalm([here.device]);
    },
    'corrects here what he has corrected there while the line was broken': async () => {
      const message = await say(friend);
      await line.breakBehind(
        '10017',
        'request',
        () => here.correct(),
        async () => {
          await there.correct(message);
          await isShown(there, await there.device.lastStroke());
          await untilCalm([there.device]);
        },
      );
      const stroke = await there.device.lastStroke();
      await isShown(here, stroke);
      // The correction that he has made here waits with its message, and isn't mixed with the next one.
      const correction = await here.device.lastStroke();
      await expectSoon(here.device, 'The correction is gone', async () =>
        (await here.device.corrections()).some(({ text }) => text.includes(correction)),
      );
      await here.send();
      await isShown(there, await here.device.lastStroke());
      await isShown(there, stroke);
      await here.giveUp(here.device.message(stroke));
    },
    ...Object.fromEntries(whileItBreaks),
  } satisfies Record<string, () => Promise<void>>;

  return { hurried, patient };
}
