import type { UserRecord } from '../../../shared/types';

type User = Partial<UserRecord>;

/** Some answers leave these out, which says nothing about the person. */
const KEPT_WHEN_EMPTY: (keyof User)[] = [
  'cid',
  'name',
  'account',
  'avatar',
  'avatarId',
  'department',
  'deptPos',
];

const hasLength = (value: unknown): boolean =>
  (typeof value === 'string' || Array.isArray(value)) && value.length > 0;

/** The fields of a newer record that may replace those of the stored one. */
export function replacingFields(data: User): User {
  const dropped = KEPT_WHEN_EMPTY.filter((field) => field in data && !hasLength(data[field]));
  return Object.fromEntries(
    Object.entries(data).filter(([field]) => !dropped.includes(field as keyof User)),
  );
}

/** What of a record goes into the page database: addresses of pictures run out. */
export function snapshotOf({ reqTs: _, ...user }: User & { reqTs?: number }): User {
  const { avatarUrl: __, ...kept } = user;
  return JSON.parse(JSON.stringify(kept));
}
