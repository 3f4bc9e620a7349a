/*
 * Keeps for each user a list of work states, the built-in ones and his own, and which of them is
 * current. A state may have an end, but no timer watches it: `currentOf` compares it with the
 * clock at each reading and falls back to `NO_STATE`. The handlers alter the list first and build
 * their answer from it afterwards, because `workRecord` recognises the current state by object
 * identity.
 */
import type { Call, Endpoints } from '../handler';
import { Refusal } from '../wire/answer';
import { type Fields, number, text, texts } from '../wire/fields';
import { perUser } from '../world/per-user';
import { configOf } from '../world/user-config';
import type { World } from '../world/world';

interface WorkState {
  key: string;
  val: string;
  editable: string;
  /** End in seconds; -1 for none. */
  until: number;
}

const NO_STATE = 'default';
/**
 * The keys come from the positions: the empty one is "default", the fourth entry "default_3".
 * Reordering the list would give the keys that users have chosen another meaning, so new states
 * belong at the end.
 */
const WORK_STATES: WorkState[] = ['', '开会中', '专注中', '出差', '休假'].map((val, at) => ({
  key: val ? `${NO_STATE}_${at}` : NO_STATE,
  val,
  editable: '0',
  until: -1,
}));

/** What may set a state by itself; each is switched by the user's setting of the same key. */
const AUTOMATIC = [
  { key: 'workState_calendar', name: '日历', desc: '日程进行时自动显示“开会中”' },
  { key: 'workState_leave', name: '休假', desc: '休假审批通过后自动显示“休假”' },
];

/**
 * The array is copied for each user, but the built-in state objects in it are shared by all. They
 * must be replaced, never written to, or one user's end time would appear with everybody.
 */
const workOf = perUser(
  () => ({ states: [...WORK_STATES], current: NO_STATE, made: 0 }),
  'work state',
);

/** The user's current state. Once its time is over, that is `NO_STATE`. */
function currentOf(world: World, uid: string): WorkState | undefined {
  const { states, current } = workOf(world, uid);
  const state = states.find(({ key }) => key === current);
  // The end itself still belongs to the state: with `until` 1000 it holds at 1000 and is over at
  // 1001. Nothing is stored when it ends; `current` keeps the old key.
  const isOver = state && state.until !== -1 && state.until < world.now();
  return isOver ? states.find(({ key }) => key === NO_STATE) : state;
}

export const workStateOf = (world: World, uid: string): string => currentOf(world, uid)?.val ?? '';

/**
 * Turns a duration into a point in time: `expire_in` 3600 at 1000 gives 4600. Without it, or with
 * -1, the state has no end.
 */
const until = (world: World, input: Fields) => {
  const seconds = number(input.expire_in, -1);
  return seconds === -1 ? -1 : world.now() + seconds;
};

/**
 * `state` has to be the very object in the user's list; a copy would never count as current.
 */
const workRecord = ({ world, me }: Call, state: WorkState): Fields => {
  const isCurrent = currentOf(world, me.uid) === state;
  const { key, val, editable, until } = state;
  return {
    key,
    val,
    editable,
    status: isCurrent ? '1' : '0',
    auto: '0',
    // Only the current state tells its end. For others, the stored end belongs to an earlier use.
    ...((isCurrent || until === -1) && {
      expire_in: String(until === -1 ? -1 : until - world.now()),
    }),
  };
};

export const endpoints: Endpoints = {
  'gointerface/client/workState/get': (_input, call) => {
    const { states } = workOf(call.world, call.me.uid);
    const ws = states.map((state) => workRecord(call, state));
    const config = configOf(call.world, call.me.uid);
    const controls = AUTOMATIC.map((one) => ({ ...one, value: config.get(one.key)?.value ?? '0' }));
    return { datas: { ws, autoSyncSwitch: true, autoSyncCrtls: controls } };
  },

  'gointerface/client/workState/add': (input, call) => {
    const work = workOf(call.world, call.me.uid);
    // Trimmed before the check, so a text of blanks is refused as empty.
    const val = text(input.val).trim();
    if (!val || val.length > 50) throw new Refusal('10002040', '工作状态不可为空，且不超过50个字');
    work.made += 1;
    // The time alone would give two states added in the same second one key; the counter, which
    // deletion doesn't lower, tells them apart.
    const key = `custom_${call.world.now()}${work.made}`;
    const state = { key, val, editable: '1', until: until(call.world, input) };
    work.states.push(state);
    work.current = key;
    return { datas: workRecord(call, state) };
  },

  'gointerface/client/workState/set': (input, call) => {
    const work = workOf(call.world, call.me.uid);
    const key = text(input.key);
    const state = work.states.find((one) => one.key === key);
    if (!state) throw new Refusal('10002041', '工作状态不存在');
    work.current = key;
    // A copy, since a built-in state is shared between users. Only the user's own states take a
    // new text, and an empty one leaves the old.
    const changed = {
      ...state,
      val: (state.editable === '1' && text(input.val)) || state.val,
      until: until(call.world, input),
    };
    // Must come before `workRecord`, which looks for `changed` in the list. The state keeps its
    // place there.
    work.states = work.states.map((one) => (one === state ? changed : one));
    return { datas: workRecord(call, changed) };
  },

  'gointerface/client/workState/delete': (input, { world, me }) => {
    const work = workOf(world, me.uid);
    const key = text(input.key);
    // Built-in states are refused like unknown ones. So `NO_STATE` is always there to fall back
    // to.
    if (!work.states.some((state) => state.key === key && state.editable === '1')) {
      throw new Refusal('10002041', '工作状态不存在');
    }
    work.states = work.states.filter((state) => state.key !== key);
    if (work.current === key) work.current = NO_STATE;
    return { datas: { delKey: key, curKey: work.current } };
  },

  'gointerface/client/workState/query': (input, { world }) => ({
    datas: { list: texts(input.uids).map((uid) => ({ uid, ws: workStateOf(world, uid) })) },
  }),
};
