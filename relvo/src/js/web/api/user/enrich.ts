import { keyBy, toString as toText } from 'lodash-es';
import { getData } from '../../../helpers/get-data';
import { isSuccess } from '../../../helpers/is-success';
import type { PlainRecord, Rec } from '../../../types';
import { mapInSlices } from '../../../util/in-slices';
import { isRecord } from '../../../util/is-record';
import { records } from '../../../util/records';
import { geData, SELF, type Socket, socketSymbol } from '../../data-handle/main';
import { binIntJsonParse } from '../../data-handle/msg-analysis';
import { user } from '../../mask/user';

type Io = Socket[typeof socketSymbol][typeof SELF];
type Add = (one: Rec) => void;
/**
 * Looks something up for all users at once, and returns a function that adds it to a user's record.
 * A failure adds nothing.
 */
type LookUp = (io: Io, uids: string[], if_dept_list: string) => Promise<Add>;

const maskOf = (asked: PlainRecord) => asked.mask ?? asked.user_mask;

async function addAvatarUrls(io: Io, users: Rec[], asked: PlainRecord): Promise<void> {
  if (!user.isState(maskOf(asked), 'avatar')) return;
  const fids = users.map(({ avatar }) => avatar);
  const { avatar_url: urls } = await getData({ restData: { avatar_url: { data: { fids } } }, io });
  for (const one of users) one.avatar_url = toText(urls?.[toText(one.avatar)]);
}

const externalFlags: LookUp = async (io, uids) => {
  const answer = await io.cloudContacts.GoIsExUser({ uids });
  const checked = keyBy(isSuccess(answer) ? records(answer.check_ret) : [], 'uid');
  return (one) => {
    one.is_external_user = toText(checked[toText(one.uid)]?.is_ex_contactor) || '0';
  };
};

const corps: LookUp = async (io, uids, if_dept_list) => {
  const answer = await io.user.GoGetUserCorpList({ uids, if_dept_list });
  const found = keyBy(isSuccess(answer) ? records(answer.user_infos) : [], 'uid');
  return (one) => {
    const own = found[toText(one.uid)];
    if (!own) return;
    one.corp_list = own.infos;
    one.cid = one.cid || toText(records(own.infos)[0]?.cid);
  };
};

interface Shown {
  avatars?: boolean;
  corps?: boolean;
}

const EVERYTHING: Shown = { avatars: true, corps: true };

/**
 * What each screen shows of users, by its `sceneName`. Whatever it doesn't show isn't looked up.
 */
const shownBy: Readonly<Record<string, Shown>> = {
  sessionList_ferrow: { corps: true },
  groupMembers_ferrow: { corps: true },
  contacts_ferrow: {},
  tree_ferrow: { avatars: true },
};

const shownIn = (sceneName = '') => shownBy[sceneName] ?? EVERYTHING;

/** What other commands tell of users. It needs their ids alone, and can be asked for beside their records. */
export async function lookUp(
  facade: Socket,
  uids: string[],
  if_dept_list: string,
  sceneName?: string,
): Promise<Add[]> {
  if (!shownIn(sceneName).corps) return [];
  const io = facade[socketSymbol][SELF];
  return Promise.all([externalFlags, corps].map((one) => one(io, uids, if_dept_list)));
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

/** Makes user records of an answer, with all that the screens show of people. `known` may be on its way already. */
export async function enrich(
  facade: Socket,
  answer: Rec,
  asked: PlainRecord,
  { sceneName, known }: { sceneName?: string; known?: Promise<Add[]> } = {},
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
  const [additions] = await Promise.all([
    known ?? lookUp(facade, uids, toText(asked.if_dept_list), sceneName),
    shownIn(sceneName).avatars && addAvatarUrls(facade[socketSymbol][SELF], users, asked),
  ]);
  await mapInSlices(users, (one) => {
    for (const add of additions) add(one);
    addPlace(one);
  });
  return { ...answer, users };
}
