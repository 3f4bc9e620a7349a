import { groupBy, pick, toString as toText, uniq } from 'lodash-es';
import { isSuccess } from '../../../helpers/is-success';
import { isAnswered } from '../../../helpers/outcome';
import type { Rec } from '../../../types';
import { inTime } from '../../../util/in-time';
import { isRecord } from '../../../util/is-record';
import { records } from '../../../util/records';
import { texts } from '../../../util/texts';
import { SELF, type Socket, socketSymbol } from '../../data-handle/main';
import { readMessage } from '../../data-handle/single';
import { explicitFlag, setting } from '../../mask/msg';

const USER_FIELDS = ['uid', 'avatar', 'name', 'label', 'account', 'status'];
const USER_INFO = [
  'name',
  'avatar',
  'account',
  'avatar_url',
  'is_external_user',
  'is_one_company',
  'label',
  'corp_list',
  'status',
];
const GROUP_FIELDS = ['id', 'icon', 'name', 'type', 'host_cid', 'is_public'];
const GROUP_INFO = ['name', 'avatar_url', 'type', 'host_cid', 'err_code', 'is_public'];

/** How long a look-up may take, in milliseconds. Without an end, it takes its time. */
interface Patience {
  peers?: number;
  /** Each app is asked for by itself, and one must not hold up the others. */
  app?: number;
}

/** The list stands there soon in any case. What is missing then is asked for again, without an end. */
const SOON: Patience = { peers: 10_000, app: 3000 };

type Io = Socket[typeof socketSymbol][typeof SELF];

interface Found {
  /** What is shown of the peers that were found, by id. */
  infos: Map<string, Rec>;
  /** Those of whom the server hasn't told everything yet. */
  unknown: string[];
}

type LookUp = (io: Io, ids: string[], sceneName?: string, patience?: Patience) => Promise<Found>;

/** By conversation type. */
const lookUps: Readonly<Record<string, LookUp>> = {
  '1': async (io, uids, sceneName) => {
    const query = { uids, mask: USER_FIELDS, if_dept_list: '0', sceneName };
    const answer = await io.user.GoGetUserInfo(query);
    const users = isSuccess(answer) ? records(answer.users) : [];
    return {
      infos: new Map(users.map((user) => [toText(user.uid), pick(user, USER_INFO)])),
      unknown: isAnswered(answer)
        ? users.filter(({ isPartial }) => isPartial).map(({ uid }) => toText(uid))
        : uids,
    };
  },
  '2': async (io, group_ids, sceneName) => {
    const answer = await io.group.GoGetInfos({ group_ids, mask: GROUP_FIELDS, sceneName });
    const groups = isSuccess(answer) ? records(answer.groups) : [];
    const infoOf = (group: Rec) => ({ ...pick(group, GROUP_INFO), avatar: group.icon });
    return {
      infos: new Map(groups.map((group) => [toText(group.id), infoOf(group)])),
      unknown: texts(answer.unanswered ?? group_ids),
    };
  },
  '3': async (io, ids, _, patience) => {
    const answers = await Promise.all(
      ids.map((id) => inTime(io.application.GoGetInfo({ id }), patience?.app)),
    );
    const infoOf = (answer?: Rec) => {
      const { name, logo_media_id, logo_url } = isRecord(answer?.datas) ? answer.datas : {};
      return { name, avatar: logo_media_id, avatar_url: logo_url };
    };
    return {
      infos: new Map(ids.map((id, at) => [id, infoOf(answers[at])])),
      unknown: ids.filter((_, at) => !answers[at] || !isAnswered(answers[at])),
    };
  },
};

/** Decodes what an entry of the conversation list carries, in place. */
export function readEntry(entry: Rec): Rec {
  return Object.assign(entry, {
    msg: records(entry.msg).map(readMessage),
    explicit_flag: explicitFlag.GetState(entry.explicit_flag),
    setting: setting.GetState(entry.setting),
  });
}

/**
 * Gives entries what is shown of their peers: one look-up for all users, and one for all groups. `isPeerUnknown` marks
 * those of which the server hasn't told it: they are to be asked for again.
 */
export async function addInfo(
  facade: Socket,
  entries: Rec[],
  sceneName?: string,
  patience = SOON,
): Promise<void> {
  const io = facade[socketSymbol][SELF];
  const byType = groupBy(entries, ({ conversation_type }) => toText(conversation_type));
  const looked = Object.entries(lookUps).map(async ([type, lookUp]) => {
    const idOf = ({ conversation_id }: Rec) => toText(conversation_id);
    const ids = uniq((byType[type] ?? []).map(idOf));
    if (ids.length === 0) return;
    const looking = lookUp(io, ids, sceneName, patience);
    const nothing: Found = { infos: new Map(), unknown: ids };
    const { infos, unknown } = (await inTime(looking, patience.peers)) ?? nothing;
    const isUnknown = new Set(unknown);
    for (const entry of byType[type] ?? []) {
      const info = infos.get(idOf(entry));
      if (info) entry.info = { ...info };
      entry.isPeerUnknown = isUnknown.has(idOf(entry));
    }
  });
  await Promise.all(looked);
}
