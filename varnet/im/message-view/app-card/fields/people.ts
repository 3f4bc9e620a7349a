import type { SelectionEntry, WebImProps } from 'component-kit';
import { persistently } from 'relvo';
import { list, number, type Rec, record, table, text } from '../../../../shared/values/read';
import { io } from '../../../store/io';
import { type CardField, kindOf } from '../card-fields';

/** The ids of the chosen ones, by kind. */
interface Chosen {
  user: string[];
  dept: string[];
  group: string[];
  account: string[];
}

const textsOf = (value: unknown): string[] => list(value).flatMap((one) => text(one) ?? []);

export function chosenIn({ input }: CardField): Chosen {
  const { user, dept, group, account } = record(input.complexpicker);
  return {
    user: textsOf(Array.isArray(input.userpicker) ? input.userpicker : user),
    dept: textsOf(dept),
    group: textsOf(group),
    account: textsOf(account),
  };
}

type Roots = NonNullable<WebImProps['init']>;

const [ORGANISATION, OWN_DEPARTMENTS, GROUPS, GIVEN_USER, GIVEN_DEPARTMENT] = [
  '0',
  '-1',
  '-3',
  '-4',
  '-5',
] as [string, string, string, string, string];

const rootsOf = (...keys: string[]): Roots => keys.map((key) => ({ key }));

/** Where the user may look for people, by the kind of the field. */
const ROOTS = table<[Roots, isOneTree: boolean]>({
  0: [rootsOf(ORGANISATION), false],
  1: [rootsOf(ORGANISATION, OWN_DEPARTMENTS), true],
  2: [rootsOf(GROUPS), false],
  3: [rootsOf(ORGANISATION, OWN_DEPARTMENTS, GROUPS), true],
});

/** What can be ticked. For a field that wants users, a department's people are ticked one by one. */
export function scopeOf(field: CardField) {
  const scope = rootsFor(field);
  if (kindOf(field) !== 'userpicker') return scope;
  return { ...scope, init: scope.init.map((root) => ({ ...root, selectDept: false })) };
}

function rootsFor({ input }: CardField): {
  init: Roots;
  isIntegration: boolean;
  searchShow: boolean;
} {
  const kind = text(input.childtype) || '0';
  const { dept, user, account } = record(input.data);
  const departments = textsOf(dept);
  if (['0', '1'].includes(kind) && departments.length > 0) {
    const init = departments.map((dept) => ({ key: GIVEN_DEPARTMENT, dept }));
    return { init, isIntegration: true, searchShow: false };
  }
  if (kind === '4') {
    const init = user
      ? textsOf(user).map((uid) => ({ key: GIVEN_USER, uid }))
      : textsOf(account).map((account) => ({ key: GIVEN_USER, account }));
    return { init, isIntegration: false, searchShow: false };
  }
  const [init, isIntegration] = ROOTS[kind] ?? [[], false];
  return { init, isIntegration, searchShow: true };
}

export const mostOf = ({ input }: CardField): number => number(input.limit) || 1000;

/** Accounts are looked up one after the other; nobody may have one of them any more. */
async function usersOf(accounts: readonly string[]): Promise<SelectionEntry[]> {
  const found: SelectionEntry[] = [];
  for (const account of accounts) {
    // Who is missing here would be taken out of the field.
    const { users }: Rec = await persistently(() =>
      io().user.GoGetUserInfoAcc({ account: [account] }),
    );
    const key = text(record(list(users)[0]).uid);
    if (key) found.push({ key, type: 'user' });
  }
  return found;
}

/** What the picker starts with. */
export async function preselected(field: CardField): Promise<(string | SelectionEntry)[]> {
  const { user, account, dept, group } = chosenIn(field);
  if (kindOf(field) === 'userpicker') return user;
  const entries = (keys: string[], type: string) => keys.map((key) => ({ key, type }));
  return [
    ...entries(user, 'user'),
    ...(await usersOf(account)),
    ...entries(dept, 'dept'),
    ...entries(group, 'group'),
  ];
}

const MEMBERS = table<keyof Chosen>({
  dept: 'dept',
  groupList: 'group',
  internalGroup: 'group',
  cloudGroup: 'group',
  account: 'account',
  user: 'user',
  cloudUser: 'user',
  groupUser: 'user',
});

/**
 * The field's value for the chosen entries. People whom the app knows by their accounts are
 * answered by them.
 */
export function toInput(field: CardField, entries: readonly SelectionEntry[]): Rec {
  const { account, user } = record(field.input.complexpicker);
  const hasAccounts = Array.isArray(account) && !Array.isArray(user);
  const chosen: Chosen = { user: [], dept: [], group: [], account: [] };
  for (const entry of entries) {
    const [first] = entry.path ?? [];
    const member = MEMBERS[first?.itemType ?? 'user'];
    if (!member) continue;
    const isAccount = member === 'account' || (member === 'user' && hasAccounts);
    if (isAccount) chosen.account.push(entry.account ?? first?.account ?? entry.name ?? '');
    else chosen[member].push(entry.key);
  }
  if (kindOf(field) === 'userpicker') return { userpicker: chosen.user };
  const filled = Object.entries(chosen).filter(([, keys]) => keys.length > 0);
  return { complexpicker: Object.fromEntries(filled) };
}
