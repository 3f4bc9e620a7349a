import { list, number, record, text } from '../../shared/values/read';

/** What the user can show to colleagues. */
export interface WorkState {
  key: string;
  /** Empty for the state that says nothing. */
  val: string;
  isCurrent: boolean;
  /** Written by the user himself, who can change and delete it. */
  isOwn: boolean;
  /** Seconds until it ends, or `FOREVER`. Without it the server has no end on record. */
  expiresIn?: number;
  /** Another system has set it. */
  isSynced: boolean;
}

/** A switch for another system that sets the state. */
export interface AutoSync {
  key: string;
  name: string;
  desc: string;
  isOn: boolean;
}

/** The key of the state that says nothing. */
export const NONE = 'default';
export const FOREVER = -1;
export const ONE_DAY = 86_400;

/** What the client offers to everybody can be chosen, but not rewritten. */
export const isBuiltIn = ({ key = '' }: Partial<WorkState>): boolean => key.includes(NONE);

const isOne = (value: unknown): boolean => number(value) === 1;

/** Reads a state from an answer, which may have only some of its fields. */
export function readState(value: unknown): Partial<WorkState> {
  const { key, val, status, editable, expire_in, auto } = record(value);
  return {
    ...(text(key) && { key: text(key) }),
    ...(text(val) !== undefined && { val: text(val) }),
    ...(text(status) && { isCurrent: isOne(status) }),
    ...(text(editable) && { isOwn: isOne(editable) }),
    ...(text(expire_in) && { expiresIn: number(expire_in) }),
    ...(text(auto) && { isSynced: isOne(auto) }),
  };
}

const EMPTY: WorkState = { key: '', val: '', isCurrent: false, isOwn: false, isSynced: false };

export const readStates = (value: unknown): WorkState[] =>
  list(value).map((one) => ({ ...EMPTY, ...readState(one) }));

export const readControls = (value: unknown): AutoSync[] =>
  list(value)
    .map(record)
    .map(({ key, name, desc, value: isOn }) => ({
      key: text(key) ?? '',
      name: text(name) ?? '',
      desc: text(desc) ?? '',
      isOn: isOne(isOn),
    }));

/** The list after one of them has changed or come new. Only one is the current one. */
export function withState(
  states: readonly WorkState[],
  changed: Partial<WorkState>,
): readonly WorkState[] {
  const { key } = changed;
  if (!key) return states;
  const all = states.some((one) => one.key === key) ? states : [...states, { ...EMPTY, key }];
  return all.map((one) => {
    if (one.key === key) return { ...one, ...changed };
    return changed.isCurrent ? { ...one, isCurrent: false } : one;
  });
}
