import { assignWith, fromPairs, keyBy, union } from 'lodash-es';
import type { Rec, Result } from '../types';
import { isRecord } from '../util/is-record';
import { records } from '../util/records';
import { texts } from '../util/texts';
import { isSuccess } from './is-success';

/** What this needs of the client object. */
interface Io {
  user: {
    GoGetUserInfo(data: Rec): Promise<Result>;
    GoGetUserAvatarUrls(data: Rec): Promise<Result>;
  };
}

const operations = ['GoGetUserInfo', 'GoGetUserAvatarUrls'] as const;

interface Row {
  operation: (typeof operations)[number];
  /** Fields that go with every request for this. */
  always?: Rec;
  read(answer: Rec, asked: Rec): Rec;
}

const usersOf = (answer: Rec): Record<string, Rec> => keyBy(records(answer.users), 'uid');

const flag = (name: string): Row => ({
  operation: 'GoGetUserInfo',
  always: { mask: ['uid'] },
  read(answer, asked) {
    const users = usersOf(answer);
    return fromPairs(texts(asked.uids).map((uid) => [uid, users[uid]?.[name]]));
  },
});

const rows: Readonly<Record<string, Row>> = {
  'user.info': { operation: 'GoGetUserInfo', read: usersOf },
  'user.is_one_company': flag('is_one_company'),
  'user.is_external_user': flag('is_external_user'),
  avatar_url: {
    operation: 'GoGetUserAvatarUrls',
    read: ({ datas }) => (isRecord(datas) ? datas : {}),
  },
};

/** Lists of ids and names grow together; of other values the last one counts. */
const merge = (held: unknown, added: unknown) =>
  Array.isArray(held) || Array.isArray(added) ? union(texts(held), texts(added)) : added;

/**
 * Asks for several things at once, each by its key in the table above, with the fields of its
 * request. All that one operation serves goes out as one request. Every key gets its own part of
 * the answer, or an empty record when the request failed.
 */
export async function getData({
  restData,
  io,
}: {
  restData: Record<string, { data: Rec }>;
  io: Io;
}): Promise<Record<string, Rec>> {
  const wanted = Object.entries(restData).flatMap(([key, { data }]) => {
    const row = rows[key];
    return row ? [{ ...row, key, data }] : [];
  });
  const found = operations.map(async (operation) => {
    const group = wanted.filter((part) => part.operation === operation);
    if (group.length === 0) return [];
    const fields = group.flatMap(({ always = {}, data }) => [always, data]);
    const answer = await io.user[operation](assignWith({}, ...fields, merge));
    return group.map(({ key, data, read }) => [key, isSuccess(answer) ? read(answer, data) : {}]);
  });
  return fromPairs((await Promise.all(found)).flat());
}
