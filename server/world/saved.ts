import { existsSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { deserialize, serialize } from 'node:v8';
import type { StoredFile } from './files';
import type { Group } from './groups';
import { type Entry, inboxOf } from './inbox';
import { changesOf } from './keepings';
import type { Message } from './messages';
import { asleep, awaken } from './on-demand';
import { keptValues, restoreValues } from './per-user';
import type { Session } from './sessions';
import type { World } from './world';

/** Files with another format come from another version of the server, and aren't read. */
const FORMAT = 1;

interface SavedEntry extends Omit<Entry, 'conversation'> {
  conversation: string;
}

interface Saved {
  format: number;
  /** Accounts whose part of the world hadn't been made yet. */
  asleep: string[];
  sessions: Session[];
  groups: Map<string, Group>;
  conversations: Map<string, { kind: string; ids: string[]; messages: Message[] }>;
  inboxes: Map<string, { version: number; entries: SavedEntry[] }>;
  files: StoredFile[];
  /** Missing in older files. */
  values?: Map<string, Map<string, unknown>>;
}

/** What people have done outlives the server: who is logged in, what they have written, read, sent, kept and set. */
export function saveWorld(world: World, path: string): void {
  const keys = new Map([...world.conversations].map(([key, conversation]) => [conversation, key]));
  const inboxes = [...world.users.keys()].map((uid) => {
    const { version, entries } = inboxOf(world, uid);
    const saved = entries.map((entry) => ({
      ...entry,
      conversation: keys.get(entry.conversation) ?? '',
    }));
    return [uid, { version, entries: saved }] as const;
  });
  const saved: Saved = {
    format: FORMAT,
    asleep: asleep(world),
    sessions: world.sessions.all,
    groups: world.groups,
    conversations: world.conversations,
    inboxes: new Map(inboxes),
    files: world.files.brought,
    values: keptValues(world),
  };
  // Only readable for its owner, since it contains tokens.
  writeFileSync(`${path}.new`, serialize(saved), { mode: 0o600 });
  // Renamed when complete: if the machine stops before, the last file is still there.
  renameSync(`${path}.new`, path);
}

function read(path: string): Saved | undefined {
  if (!existsSync(path)) return undefined;
  try {
    const saved: Saved = deserialize(readFileSync(path));
    return saved.format === FORMAT ? saved : undefined;
  } catch (error) {
    console.warn('The saved world can’t be read, and begins anew', error);
    return undefined;
  }
}

/** Brings a world that was just made to where it was left. */
export function restoreWorld(world: World, path: string): void {
  const saved = read(path);
  if (!saved) return;
  for (const name of asleep(world)) if (!saved.asleep.includes(name)) awaken(world, name);
  for (const [id, group] of saved.groups) world.groups.set(id, group);
  for (const [key, conversation] of saved.conversations) {
    const known = world.conversations.get(key);
    // Other records may refer to this conversation, so it is changed instead of replaced.
    if (known) known.messages = conversation.messages;
    else world.conversations.set(key, conversation);
  }
  for (const [uid, { version, entries }] of saved.inboxes) {
    const known = entries.flatMap((entry) => {
      const conversation = world.conversations.get(entry.conversation);
      return conversation ? [{ ...entry, conversation }] : [];
    });
    inboxOf(world, uid).restore(version, known);
  }
  for (const session of saved.sessions) world.sessions.put(session);
  for (const file of saved.files) world.files.add(file);
  restoreValues(world, saved.values ?? new Map());
  for (const uid of saved.values?.get('profile')?.keys() ?? []) {
    const user = world.users.get(uid);
    if (user) Object.assign(user, changesOf(world, uid));
  }
}
