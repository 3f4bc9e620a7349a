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
/** Adds to all users what one request can tell of them. None of them fails the caller. */
type LookUp = (io: Io, users: Rec[], asked: PlainRecord) => Promise<void>;

const maskOf = (asked: PlainRecord) => asked.mask ?? asked.user_mask;

const addAvatarUrls: LookUp = async (io, users, asked) => {
  if (!user.isState(maskOf(asked), 'avatar')) return;
  const fids = users.map(({ avatar }) => avatar);
  const { avatar_url: urls } = await getData({ restData: { avatar_url: { data: { fids } } }, io });
  for (const one of users) one.avatar_url = toText(urls?.[toText(one.avatar)]);
};

const addExternalFlags: LookUp = async (io, users) => {
  const answer = await io.cloudContacts.GoIsExUser({ uids: users.map(({ uid }) => uid) });
  const checked = keyBy(isSuccess(answer) ? records(answer.check_ret) : [], 'uid');
  for (const one of users) {
    one.is_external_user = toText(checked[toText(one.uid)]?.is_ex_contactor) || '0';
  }
};

const addCorps: LookUp = async (io, users, { if_dept_list }) => {
  const uids = users.map(({ uid }) => toText(uid));
  const answer = await io.user.GoGetUserCorpList({ uids, if_dept_list: toText(if_dept_list) });
  const found = keyBy(isSuccess(answer) ? records(answer.user_infos) : [], 'uid');
  for (const one of users) {
    const corps = found[toText(one.uid)];
    if (!corps) continue;
    one.corp_list = corps.infos;
    one.cid = one.cid || toText(records(corps.infos)[0]?.cid);
  }
};

const everything = [addAvatarUrls, addExternalFlags, addCorps];

/** Screens that show less say who they are, and spare the server the rest. */
const lookUpsFor = new Map([
  ['sessionList_ferrow', [addExternalFlags, addCorps]],
  ['groupMembers_ferrow', [addExternalFlags, addCorps]],
  ['contacts_ferrow', []],
  ['tree_ferrow', [addAvatarUrls]],
]);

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

/** Where the user stands in the organisation of this login. Who has no organisation counts as ours. */
function addPlace(one: Rec): void {
  const corps = geData.cid ? records(one.corp_list) : [];
  const own = corps.findLast(({ cid }) => toText(cid) === geData.cid);
  one.is_one_company = own || corps.length === 0 ? '1' : '0';
  one.dept_list = own?.dept_list ?? '';
  one.hide_flag = own?.hide_flag ?? '0';
}

/** Makes user records of an answer, with all that the screens show of people. */
export async function enrich(
  facade: Socket,
  answer: Rec,
  asked: PlainRecord,
  sceneName = '',
): Promise<Rec> {
  if (!isSuccess(answer)) return answer;
  const mask = maskOf(asked);
  const mayHide = user.isState(mask, 'field_show_control');
  const users = await mapInSlices(records(answer.users), ({ uid, datas, user_info }) => {
    const one = user.GetObj(datas ?? user_info, mask, { uid });
    if (mayHide) hideFields(one);
    return one;
  });
  const io = facade[socketSymbol][SELF];
  const lookUps = lookUpsFor.get(sceneName) ?? everything;
  await Promise.all(lookUps.map((lookUp) => lookUp(io, users, asked)));
  await mapInSlices(users, addPlace);
  return { ...answer, users };
}
