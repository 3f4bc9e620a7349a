import type { Fields } from './wire/fields';
import { number, text } from './wire/fields';
import { chainAbove } from './world/directory';
import { MEMBER_LIMIT } from './world/groups';
import type { User, World } from './world/world';

/** A page of what was found, as `from` and `size` ask for it. */
export function page<Found>(found: Found[], input: Fields, size = 10): Found[] {
  const from = number(input.from);
  return found.slice(from, from + Math.min(number(input.size, size), MEMBER_LIMIT));
}

const plain = (value: string) => value.toLowerCase().replaceAll(' ', '');

export function matches(keyword: string, ...values: string[]): boolean {
  const wanted = plain(keyword);
  return wanted !== '' && values.some((value) => plain(value).includes(wanted));
}

export function findPeople(users: Iterable<User>, keyword: string): User[] {
  return [...users].filter(({ name, enName, account, email, phone }) =>
    matches(keyword, name, enName, account, email, phone),
  );
}

/** A person as searches answer it. */
export function personHit(world: World, viewer: User, user: User): Fields {
  const corp = world.corps.get(user.cid);
  const paths = user.posts.map(({ dept }) =>
    chainAbove(world, user.cid, dept)
      .map(({ name }) => name)
      .reverse()
      .join('-'),
  );
  return {
    uid: user.uid,
    cid: user.cid,
    account: user.account,
    name: user.name,
    en_name: user.enName,
    email: user.email,
    avatar: user.avatar,
    corp_name: corp?.shortName ?? '',
    corp_list: [{ cid: user.cid, name: corp?.shortName ?? '' }],
    depts: paths.join('；'),
    dept_list: [],
    isBot: user.isBot ? '1' : '0',
    isOutter: user.cid === viewer.cid ? '0' : '1',
  };
}

export const keywordOf = (input: Fields) => text(input.keyword).trim();
