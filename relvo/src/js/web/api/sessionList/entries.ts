import { pick, toString as toText, uniq } from 'lodash-es';
import { isSuccess } from '../../../helpers/is-success';
import type { Rec } from '../../../types';
import { isRecord } from '../../../util/is-record';
import { records } from '../../../util/records';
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

type Io = Socket[typeof socketSymbol][typeof SELF];
/** What is shown of the peers that were found, by id. */
type Infos = Map<string, Rec>;
type LookUp = (io: Io, ids: string[], sceneName?: string) => Promise<Infos>;

/** By conversation type. */
const lookUps: Readonly<Record<string, LookUp>> = {
  '1': async (io, uids, sceneName) => {
    const query = { uids, mask: USER_FIELDS, if_dept_list: '0', sceneName };
    const answer = await io.user.GoGetUserInfo(query);
    const users = isSuccess(answer) ? records(answer.users) : [];
    return new Map(users.map((user) => [toText(user.uid), pick(user, USER_INFO)]));
  },
  '2': async (io, group_ids, sceneName) => {
    const answer = await io.group.GoGetInfos({ group_ids, mask: GROUP_FIELDS, sceneName });
    const groups = isSuccess(answer) ? records(answer.groups) : [];
    return new Map(
      groups.map((group) => [toText(group.id), { ...pick(group, GROUP_INFO), avatar: group.icon }]),
    );
  },
  '3': async (io, ids) => {
    const infos = ids.map(async (id): Promise<[string, Rec]> => {
      const { datas } = await io.application.GoGetInfo({ id });
      const { name, logo_media_id, logo_url } = isRecord(datas) ? datas : {};
      return [id, { name, avatar: logo_media_id, avatar_url: logo_url }];
    });
    return new Map(await Promise.all(infos));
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

/** Gives entries what is shown of their peers: one look-up for all users, and one for all groups. */
export async function addInfo(facade: Socket, entries: Rec[], sceneName?: string): Promise<void> {
  const io = facade[socketSymbol][SELF];
  const idsOf = (type: string) =>
    uniq(
      entries
        .filter(({ conversation_type }) => toText(conversation_type) === type)
        .map(({ conversation_id }) => toText(conversation_id)),
    );
  const found = await Promise.all(
    Object.entries(lookUps).map(async ([type, lookUp]) => {
      const ids = idsOf(type);
      return [type, ids.length > 0 ? await lookUp(io, ids, sceneName) : undefined] as const;
    }),
  );
  const infos = new Map(found);
  for (const entry of entries) {
    const info = infos.get(toText(entry.conversation_type))?.get(toText(entry.conversation_id));
    if (info) entry.info = { ...info };
  }
}
