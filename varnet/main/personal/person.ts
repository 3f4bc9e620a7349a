import { get, set } from 'lodash-es';
import { isResSuccess } from '../../shared/answers/answer';
import lang, { getLangList } from '../../shared/lang';
import { loginText } from '../../shared/page';
import type { UserRecord } from '../../shared/types';
import { list, type Rec, record, text } from '../../shared/values/read';

const DELETED = '10003012';
const DISABLED = '0';
const YES = '1';
/** Nothing stands where nobody has told it. */
const NO = '0';

/** Somebody as the card shows him. */
export interface Person {
  uid: string;
  /** The directory's record; empty when it couldn't be had. */
  userInfo: Partial<UserRecord>;
  /** The profile, laid out as the administrators want it. Its fields are named by paths. */
  customInfo: Rec;
  /** Organisation in which a conversation with him is held. */
  host_cid: string;
  isSelf: boolean;
  isRobot: boolean;
  /** Of the user's own organisation, which all robots are. */
  isOneCompany: boolean;
  isExternalUser: boolean;
  /** Of another organisation, and no contact yet. */
  isAddFriends: boolean;
  isDel: boolean;
  isIdle: boolean;
  /** The profile couldn't be had. */
  isFailed: boolean;
}

export function personOf(uid: string, userInfo: Person['userInfo'], answer: unknown): Person {
  const customInfo = record(record(answer).datas);
  const isSelf = uid !== '' && uid === loginText('uid');
  const isRobot = Number(userInfo.label) > 0;
  const isExternalUser = !isRobot && userInfo.externalUser === YES;
  const isOneCompany = isRobot || userInfo.oneCompany === YES;
  const isStranger = userInfo.oneCompany === NO && userInfo.externalUser === NO;
  const isDel = isResSuccess(answer, DELETED);
  const isIdle = !isDel && text(get(customInfo, 'user_info.status')) === DISABLED;
  // A contact request needs an account that exists and isn't disabled.
  const isThere = Boolean(userInfo.uid) && !isDel && !isIdle;
  return {
    uid,
    userInfo,
    customInfo,
    isSelf,
    isRobot,
    isExternalUser,
    isOneCompany,
    isDel,
    isIdle,
    isFailed: !isDel && !isResSuccess(answer),
    isAddFriends: isThere && !isSelf && !isRobot && isStranger,
    host_cid: userInfo.department?.[0]?.companyId ?? '',
  };
}

/** The same person with other values at some paths of the profile. */
export function withValues(person: Person, values: Readonly<Record<string, string>>): Person {
  const customInfo = structuredClone(person.customInfo);
  for (const [path, value] of Object.entries(values)) set(customInfo, path, value);
  return { ...person, customInfo };
}

/** A field of the profile, as the administrators set it up. */
export interface ProfileItem {
  /** Where its value lies in the profile. */
  key: string;
  label: string;
  /** Title of the group that it stands in. */
  group: string;
  isLink: boolean;
  isOpen: boolean;
}

/** In the user's language, or else in the one that every field has. */
const labelIn = (names: Rec): string | undefined =>
  getLangList(lang.Language).flatMap((code) => text(names[code]) || [])[0];

export function itemsOf({ customInfo }: Person): ProfileItem[][] {
  return list(customInfo.user_tpl).map((group) => {
    const { title, items } = record(group);
    return list(items).map((item) => {
      const { key, data_type, language, modify } = record(item);
      return {
        key: text(key) ?? '',
        label: labelIn(record(language)) || '-',
        group: text(title) ?? '',
        isLink: data_type === 'Web',
        isOpen: text(modify) === YES,
      };
    });
  });
}
