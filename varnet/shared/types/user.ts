/** One position of a person: the departments from the top down, and the post held there. */
export interface DepartmentEntry {
  dept: string;
  companyName: string;
  path?: string;
  companyId?: string;
  post: string;
}

export interface UserRecord {
  hideFlag: string;
  cid: string;
  uid: string;
  account?: string;
  avatarUrl: string;
  avatar: string;
  avatarId: string;
  name: string;
  ename: string;
  jobNumber: string;
  sex?: string;
  department: DepartmentEntry[];
  phone: string;
  tel: string;
  email: string;
  province: string;
  city: string;
  county: string;
  address: string;
  summary: string;
  deptPos: unknown[];
  label?: string;
  externalUser?: string;
  oneCompany?: string;
  isIdleUser: boolean;
}

/** What the current user calls another user or a group, and noted about it. */
export interface Alias {
  alias: string;
  description: string;
}
