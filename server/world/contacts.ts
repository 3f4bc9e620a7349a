/*
 * Keeps, for each user, a map from another person's id to how the two stand. A link has two ends,
 * so asking, connecting and parting each update both maps in one call. A request becomes a contact
 * once the person asked asks back.
 */
import { perUser } from './per-user';
import type { World } from './world';

/** How somebody stands to a person outside the own organisation. */
export const CONTACT = '0';
const ASKED = '1';
const WAS_ASKED = '2';

interface Relation {
  status: string;
  note: string;
  created: number;
  updated: number;
}

export const contactsOf = perUser(() => new Map<string, Relation>(), 'contacts');

function set(world: World, from: string, to: string, status: string, note: string): void {
  const contacts = contactsOf(world, from);
  const now = world.now();
  // A change of status keeps the first time; only `updated` moves.
  const created = contacts.get(to)?.created ?? now;
  contacts.set(to, { status, note, created, updated: now });
}

export function isContact(world: World, uid: string, other: string): boolean {
  return contactsOf(world, uid).get(other)?.status === CONTACT;
}

export function connect(world: World, one: string, other: string): void {
  set(world, one, other, CONTACT, '');
  set(world, other, one, CONTACT, '');
}

/** Asks a person to become a contact; two who ask each other are contacts. */
export function ask(world: World, from: string, to: string, note: string): string {
  // After A asks B, A's map holds '1' and B's '2'; when B then asks A, the '2' makes both '0'.
  if (contactsOf(world, from).get(to)?.status === WAS_ASKED) {
    connect(world, from, to);
    return CONTACT;
  }
  set(world, from, to, ASKED, note);
  set(world, to, from, WAS_ASKED, note);
  return ASKED;
}

export function part(world: World, one: string, other: string): void {
  contactsOf(world, one).delete(other);
  contactsOf(world, other).delete(one);
}
