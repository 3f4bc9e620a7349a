import { setTimeout as sleep } from 'node:timers/promises';
import { SAMPLE } from '../../server/index';
import type { TestServer } from '../../server/testing';
import { inboxOf } from '../../server/world/inbox';
import { aliasesOf } from '../../server/world/keepings';
import { idFor, peopleIn } from '../../server/world/messages';
import type { Device, Row } from './device';
import type { Place } from './others';

const RECALLED = '3';
const STROKE = /〔(.*)·\w+〕/;

export interface Scene {
  server: TestServer;
  devices: readonly Device[];
  /** Strokes that the user has taken back. */
  withdrawn: readonly string[];
}

async function isCalm(devices: readonly Device[]): Promise<boolean> {
  const found = await Promise.all(devices.map((device) => device.isCalm()));
  return found.every(Boolean);
}

export async function untilCalm(devices: readonly Device[]): Promise<void> {
  for (const device of devices) device.stir();
  while (!(await isCalm(devices))) await sleep(100);
}

/** Looks until nothing is wrong any more, or nothing changes any more. */
export async function lastFaults(
  devices: readonly Device[],
  look: () => Promise<string[]>,
): Promise<string[]> {
  for (const device of devices) device.stir();
  for (;;) {
    const isOver = await isCalm(devices);
    const faults = await look();
    if (faults.length === 0 || isOver) return faults;
    await sleep(100);
  }
}

/**
 * Whether a name belongs to a conversation. Groups are renamed by a number at the end, so earlier
 * names count, too.
 */
function isNameOf({ world }: TestServer, id: string, name: string): boolean {
  const alias = aliasesOf(world, SAMPLE.uid).get(id)?.alias;
  const now = world.users.get(id)?.name ?? world.groups.get(id)?.name ?? '';
  const plain = (text: string) => text.replace(/ \d+$/, '');
  return name === alias || plain(name) === plain(now);
}

/** Each stroke that went astray, was lost or came twice. */
async function astray({ server, withdrawn }: Scene, device: Device): Promise<string[]> {
  const { world } = server;
  const sent = [...world.conversations.values()].flatMap((conversation) =>
    conversation.messages
      .filter(({ from, status }) => from === SAMPLE.uid && status !== RECALLED)
      .map(({ body }) => ({ place: idFor(conversation, SAMPLE.uid), text: body, isEdit: false })),
  );
  const written = [...sent, ...(await device.drafts()), ...(await device.unsent())];
  const strokes = await device.page.evaluate(() => window.strokes);
  return strokes.flatMap((stroke) => {
    const reader = STROKE.exec(stroke)?.[1] ?? '';
    const found = written.filter(({ text }) => text.includes(stroke));
    const foreign = found.find(({ place }) => !isNameOf(server, place, reader));
    if (foreign) {
      const { users, groups } = world;
      const other = users.get(foreign.place) ?? groups.get(foreign.place);
      return `${device.name}: ${stroke} went to ${other?.name}`;
    }
    // An edit that isn't sent yet repeats the text of its message, and is no copy.
    const copies = found.filter(({ isEdit }) => !isEdit).length;
    if (copies > 1) return `${device.name}: ${stroke} came ${copies} times`;
    const isGone = found.length === 0 && !withdrawn.some((text) => text.includes(stroke));
    return isGone ? `${device.name}: ${stroke} is gone` : [];
  });
}

/** The lines that only one of the two lists has. */
function difference(device: Device, what: string, here: string[], there: string[]): string[] {
  if (here.join('\n') === there.join('\n')) return [];
  const only = (one: string[], other: string[]) => one.filter((line) => !other.includes(line));
  const [more, less] = [only(here, there), only(there, here)];
  const told = more.length + less.length > 0 ? [more, less] : [here, there];
  return [`${device.name}: ${what}: ${told.map((lines) => lines.join(' / ')).join(' <> ')}`];
}

/** Conversations with the same time may be in any order, so their texts are sorted. */
function inOneOrder(rows: readonly Row[]): string[] {
  const seconds = new Map<number, string[]>();
  for (const { time, text } of rows) seconds.set(time, [...(seconds.get(time) ?? []), text]);
  return [...seconds.values()].flatMap((texts) => texts.toSorted());
}

async function listFaults(device: Device, fresh: Device): Promise<string[]> {
  const [here, there, drafts] = await Promise.all([device.rows(), fresh.rows(), device.drafts()]);
  const isIn = (rows: typeof here, id: string) => rows.some((row) => row.id === id);
  const isDrafted = (id: string) => drafts.some(({ place }) => place === id);
  const lost = there.filter(({ id }) => !isIn(here, id));
  const stale = here.filter((row) => !isIn(there, row.id) && !row.isLocal && !isDrafted(row.id));
  // Conversations with a draft are left out: a draft moves its conversation up, but only on its own
  // device.
  const common = (rows: typeof here) =>
    inOneOrder(rows.filter(({ id }) => isIn(here, id) && isIn(there, id) && !isDrafted(id)));
  return [
    ...lost.map(({ text }) => `${device.name}: the list lacks ${text}`),
    ...stale.map(({ text }) => `${device.name}: the list still has ${text}`),
    ...difference(device, 'the list', common(here), common(there)),
  ];
}

/** What a client shows that has just been started is what the server has. */
async function freshFaults({ server }: Scene, fresh: Device): Promise<string[]> {
  const entries = inboxOf(server.world, SAMPLE.uid).entries.filter(({ deleted }) => !deleted);
  const there = entries.map(({ id, unread }) => `${id}: ${unread}`);
  return difference(fresh, 'unread', await fresh.unread(), there.toSorted());
}

/** What stands in an open conversation, on each device. */
async function placeFaults(
  { server, devices }: Scene,
  fresh: Device,
  { id }: Place,
): Promise<string[]> {
  const conversation = [...server.world.conversations.values()].find(
    (one) => peopleIn(server.world, one).includes(SAMPLE.uid) && idFor(one, SAMPLE.uid) === id,
  );
  const ids = conversation?.messages.map((message) => message.id) ?? [];
  const all = [...devices, fresh];
  const isThere = await Promise.all(all.map((device) => device.row(id).isVisible()));
  // If a device lacks the conversation, `listFaults` has reported that already.
  if (isThere.includes(false)) return [];
  await Promise.all(all.map((device) => device.row(id).click()));
  return lastFaults(all, async () => {
    const model = await fresh.conversation();
    const words = model.messages.map(({ text }) => text);
    const faults = devices.map(async (device) => {
      const { head, members, messages } = await device.conversation();
      const shown = messages.map((message) => message.id);
      const [here, there] = [shown, ids.slice(-shown.length)];
      const texts = messages.map(({ text }) => text);
      return [
        ...difference(device, 'the head', [head], [model.head]),
        ...difference(device, `the members of ${model.head}`, members, model.members),
        ...difference(device, `the messages of ${model.head}`, here, there),
        ...difference(device, `the words of ${model.head}`, texts, words),
      ];
    });
    return (await Promise.all(faults)).flat();
  });
}

/** The groups among the contacts. */
async function contactFaults({ devices }: Scene, fresh: Device): Promise<string[]> {
  return lastFaults([...devices, fresh], async () => {
    const model = await fresh.groups();
    const faults = devices.map(async (device) =>
      difference(device, 'the contacts', await device.groups(), model),
    );
    return (await Promise.all(faults)).flat();
  });
}

/** Compares all devices with the server, and with one that has just been started. */
export async function faultsOf(
  scene: Scene,
  fresh: Device,
  places: readonly Place[],
): Promise<string[]> {
  const { devices } = scene;
  const strokes = await Promise.all(devices.map((device) => astray(scene, device)));
  const errors = devices.flatMap(({ name, errors }) => errors.map((error) => `${name}: ${error}`));
  const lists = await lastFaults([...devices, fresh], async () => [
    ...(await freshFaults(scene, fresh)),
    ...(await Promise.all(devices.map((device) => listFaults(device, fresh)))).flat(),
  ]);
  const words: string[] = [];
  for (const place of places) words.push(...(await placeFaults(scene, fresh, place)));
  return [...strokes.flat(), ...errors, ...lists, ...words, ...(await contactFaults(scene, fresh))];
}
