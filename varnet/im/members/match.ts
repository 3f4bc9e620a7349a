import { encodeRegx } from '../../shared/messages';
import { getAliasById } from '../../shared/records';
import { record, text } from '../../shared/values/read';
import { pinyin } from './pinyin';

/** A name as it can be typed on a Latin keyboard: whole, and as its first letters. */
interface Readings {
  whole: string;
  initials: string;
}

/** Lists are filtered with each letter that is typed, and names hardly change. */
const known = new Map<string, Readings>();

function readingsOf(name: string): Readings {
  const found = known.get(name);
  if (found) return found;
  const whole = pinyin.get(name, 'firstToUpperCase');
  const readings = { whole, initials: whole.replace(/[a-z0-9]/g, '') };
  known.set(name, readings);
  return readings;
}

/** Whether a member of a group is meant: by account, name or alias, as written or as it reads. */
export function matchGroupMember(member: unknown, keyword: string): boolean {
  const { account, name, uid } = record(member);
  const pattern = new RegExp(encodeRegx(keyword), 'i');
  const isFound = (value: string): boolean => value !== '' && pattern.test(value);
  if (isFound(text(account) ?? '')) return true;
  return [text(name) ?? '', getAliasById(text(uid))].some((written) => {
    if (!written) return false;
    const { whole, initials } = readingsOf(written);
    return isFound(written) || isFound(whole) || isFound(initials);
  });
}
