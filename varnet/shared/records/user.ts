import ondrel from 'ondrel';
import type { DepartmentEntry, UserRecord } from '../types';
import { list, type Rec, record, shortText, text } from '../values/read';

/** The server's code for a gender that nobody has told. */
const GENDER_UNKNOWN = '99';

function departments(corporation: Rec): DepartmentEntry[] {
  return list(corporation.dept_list).map((value) => {
    const entry = record(value);
    // The server lists the departments from the person's own up to the organisation.
    const names = list(entry.depts).map((dept) => shortText(record(dept).dept_name) ?? '');
    const companyName = names.pop() ?? '';
    return {
      dept: names.reverse().join('/'),
      companyName,
      path: shortText(entry.pos_text),
      companyId: text(corporation.cid),
      post: shortText(record(entry.pos_info).pos_name) ?? '',
    };
  });
}

/** A person as the screens know one. */
export function userInfoFormat(user: Rec): UserRecord {
  const corporations = list(user.corp_list).map(record);
  const avatar = text(user.avatar) || text(user.user_avatar) || '';
  const gender = text(user.gender);
  return {
    hideFlag: text(user.hide_flag) || '0',
    cid: text(corporations.at(-1)?.cid) ?? '',
    uid: text(user.uid) ?? '',
    account: shortText(user.account),
    avatarUrl: text(user.avatar_url) ?? '',
    avatar,
    avatarId: avatar,
    name: shortText(user.name) || shortText(user.user_name) || '',
    ename: shortText(user.enname) ?? '',
    jobNumber: '',
    sex: gender === GENDER_UNKNOWN ? '' : gender,
    department: corporations.flatMap(departments),
    phone: shortText(user.mobile) || shortText(user.user_mobile) || '',
    tel: shortText(user.tel) ?? '',
    email: shortText(user.email) ?? '',
    province: shortText(user.province) ?? '',
    city: shortText(user.city) ?? '',
    county: shortText(user.county) ?? '',
    address: shortText(user.address) ?? '',
    summary: shortText(user.sign) ?? '',
    deptPos: list(user.dept_list),
    label: text(user.label),
    externalUser: text(user.is_external_user),
    oneCompany: text(user.is_one_company),
    isIdleUser: text(user.status) === ondrel.USER_STATUS_DISABLED,
  };
}
