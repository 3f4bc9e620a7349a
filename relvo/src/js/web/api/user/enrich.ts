import { keyBy, toString as toText, uniq } from 'lodash-es';
import { isSuccess } from '../../../helpers/is-success';
import { isAnswered } from '../../../helpers/outcome';
import type { PlainRecord, Rec } from '../../../types';
import { mapInSlices } from '../../../util/in-slices';
import { inTime } from '../../../util/in-time';
import { isRecord } from '../../../util/is-record';
import { records } from '../../../util/records';
import { geData, SELF, type Socket, socketSymbol } from '../../data-handle/main';
import { binIntJsonParse } from '../../data-handle/msg-analysis';
import { user } from '../../mask/user';

type Io = Socket[typeof socketSymbol][typeof SELF];
type Add = (one: Rec) => void;
/** What was found, as a function that adds it to a user's record. What nobody has told is unknown, and no "no". */
interface Found {
  add?: Add;
  /** The server has told all of it. */
  isWhole: boolean;
}
/** Looks something up for all users at once. */
type LookUp = (io: Io, uids: string[], if_dept_list: string) => Promise<Found>;

const maskOf = (asked: PlainRecord) => asked.mask ?? asked.user_mask;

async function pictures(io: Io, users: Rec[], asked: PlainRecord): Promise<Found> {
  if (!user.isState(maskOf(asked), 'avatar')) return { isWhole: true };
  const fids = uniq(users.map(({ avatar }) => avatar));
  const { datas, unanswered } = await io.user.GoGetUserAvatarUrls({ fids });
  const urls = isRecord(datas) ? datas : {};
  const add: Add = (one) => {
    one.avatar_url = toText(urls[toText(one.avatar)]);
  };
  return { add, isWhole: !unanswered };
}

const externalFlags: LookUp = async (io, uids) => {
  const answer = await io.cloudContacts.GoIsExUser({ uids });
  if (!isSuccess(answer)) return { isWhole: isAnswered(answer) };
  const checked = keyBy(records(answer.check_ret), 'uid');
  const add: Add = (one) => {
    one.is_external_user = toText(checked[toText(one.uid)]?.is_ex_contactor) || '0';
  };
  return { add, isWhole: true };
};

const corps: LookUp = async (io, uids, if_dept_list) => {
  const answer = await io.user.GoGetUserCorpList({ uids, if_dept_list });
  if (!isSuccess(answer)) return { isWhole: isAnswered(answer) };
  const found = keyBy(records(answer.user_infos), 'uid');
  const add: Add = (one) => {
    const own = found[toText(one.uid)];
    if (own) {
      one.corp_list = own.infos;
      one.cid = one.cid || toText(records(own.infos)[0]?.cid);
    }
    addPlace(one);
  };
  return { add, isWhole: !answer.isPartial };
};

interface Shown {
  avatars?: boolean;
  corps?: boolean;
  /** Somebody waits, but only so many milliseconds for more than the records themselves. */
  patience?: number;
}

const EVERYTHING: Shown = { avatars: true, corps: true };
const SOON_MS = 3000;
const LATEST_MS = 10_000;

/**
 * What each screen shows of users, by its `sceneName`. Whatever it doesn't show isn't looked up.
 */
const shownBy: Readonly<Record<string, Shown>> = {
  login: { ...EVERYTHING, patience: SOON_MS },
  sessionList_ferrow: { corps: true, patience: SOON_MS },
  groupMembers_ferrow: { corps: true },
  contacts_ferrow: {},
  tree_ferrow: { avatars: true },
  /** Nobody waits: what was missing is asked for again, and a slow server may take its time. */
  again: EVERYTHING,
};

const shownIn = (sceneName = ''): Shown =>
  shownBy[sceneName] ?? { ...EVERYTHING, patience: LATEST_MS };

/** What other commands tell of users. It needs their ids alone, and can be asked for beside their records. */
export function lookUp(
  facade: Socket,
  uids: string[],
  if_dept_list: string,
  sceneName?: string,
): Promise<Found>[] {
  // Whoever isn't looked up counts as one of ours.
  if (!shownIn(sceneName).corps) return [Promise.resolve({ add: addPlace, isWhole: true })];
  const io = facade[socketSymbol][SELF];
  return [externalFlags, corps].map((one) => one(io, uids, if_dept_list));
}

/** Takes out what others have hidden of themselves: `{ "user_info.mobile": "0" }`. */
function hideFields(one: Rec): void {
  const shown = binIntJsonParse(one.field_show_control);
  one.field_show_control = shown;
  if (one.uid === geData.uid || !isRecord(shown)) return;
  for (const [path, isShown] of Object.entries(shown)) {
    const [, field] = path.split('.');
    if (field && isShown === '0') delete one[field];
  }
}

/**
 * Adds the user's place in the organisation of this login. A user without any organisation counts
 * as one of ours.
 */
function addPlace(one: Rec): void {
  const corps = geData.cid ? records(one.corp_list) : [];
  const own = corps.findLast(({ cid }) => toText(cid) === geData.cid);
  one.is_one_company = own || corps.length === 0 ? '1' : '0';
  one.dept_list = own?.dept_list ?? '';
  one.hide_flag = own?.hide_flag ?? '0';
}

/**
 * Makes user records of an answer, with all that the screens show of people. `known` may be on its way already.
 * `isPartial` marks records of which the server hasn't told everything: they are to be asked for again.
 */
export async function enrich(
  facade: Socket,
  answer: Rec,
  asked: PlainRecord,
  { sceneName, known }: { sceneName?: string; known?: ReturnType<typeof lookUp> } = {},
): Promise<Rec> {
  if (!isSuccess(answer)) return answer;
  const mask = maskOf(asked);
  const mayHide = user.isState(mask, 'field_show_control');
  const users = await mapInSlices(records(answer.users), ({ uid, datas, user_info }) => {
    const one = user.GetObj(datas ?? user_info, mask, { uid });
    if (mayHide) hideFields(one);
    return one;
  });
  const uids = users.map(({ uid }) => toText(uid));
  const { avatars, patience } = shownIn(sceneName);
  const asking = [
    ...(known ?? lookUp(facade, uids, toText(asked.if_dept_list), sceneName)),
    ...(avatars ? [pictures(facade[socketSymbol][SELF], users, asked)] : []),
  ];
  const found = await Promise.all(asking.map((one) => inTime(one, patience)));
  const isPartial = !found.every((part) => part?.isWhole);
  await mapInSlices(users, (one) => {
    for (const part of found) part?.add?.(one);
    if (isPartial) one.isPartial = true;
  });
  return { ...answer, users };
}
