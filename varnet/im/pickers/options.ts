import type { RootRequest, SelectionEntry } from 'component-kit';
import { isObject, omitBy } from 'lodash-es';
import { getText } from '../../shared/lang';
import { list, type Rec, record, text } from '../../shared/values/read';
import type { RecentKind } from './roots';

/** The general picker's settings, as far as callers gave them; some come from other programs. */
export interface Options {
  /** What is answered: "user", "userAndDept", "conversation", or the entries as they are. */
  type: string;
  title: string;
  multiple: boolean;
  min: number;
  max: number;
  limitTips: string;
  /** When there are any, nobody else can be chosen. */
  users: string[];
  selectedList: (string | SelectionEntry)[];
  disabledUsers: string[];
  searchShow: boolean;
  expandType: string;
  deptFlat2Users: boolean;
  init: RootRequest[];
  recent?: { kind: RecentKind; extDisable: boolean; isCheckedShow: boolean };
}

const GROUPS = '-3';

const ROOTS = [
  ['0', 'corpNodeConf'],
  ['-1', 'deptNodeConf'],
  ['-2', 'exteNodeConf'],
  [GROUPS, 'groupNodeConf'],
] as const;

/** Whether a kind of answer holds people, or people and departments, alone. */
export const isOfPeople = (type: unknown): boolean => type === 'user' || type === 'userAndDept';

const ROOT: RootRequest = { selectDept: true, props: { isCheckedShow: false } };

/** Fields from other programs, without those that can't be drawn: one of them would end the picker. */
const plain = (value: unknown): Rec => omitBy(record(value), isObject);

/**
 * Only entries that fit the wanted answer can be ticked: no groups among people, and no departments
 * among users.
 */
function rootsOf(request: Rec): RootRequest[] {
  const { type, deptFlat2Users } = request;
  const hasDepts = type !== 'user' || deptFlat2Users === true;
  return ROOTS.flatMap(([key, name]) => {
    const conf = request[name] ?? ROOT;
    if (conf === false || (key === GROUPS && isOfPeople(type))) return [];
    const { selectDept, props } = record(conf);
    return { key, selectDept: hasDepts && selectDept !== false, props: plain(props) };
  });
}

const KINDS: Readonly<Record<string, RecentKind>> = {
  single: 'single',
  singleAndGroup: 'singleAndGroup',
  any: 'any',
};

function recentOf(request: Rec): Options['recent'] {
  const { lastConvConf = { type: 'single' } } = request;
  const { type, extDisable, isCheckedShow } = record(lastConvConf);
  const kind = KINDS[text(type) ?? ''];
  if (!lastConvConf || !kind) return undefined;
  return {
    kind: isOfPeople(request.type) ? 'single' : kind,
    extDisable: extDisable === true,
    isCheckedShow: isCheckedShow === true,
  };
}

const textsOf = (value: unknown): string[] => list(value).flatMap((one) => text(one) ?? []);

/** People and conversations are known by their `key`, departments also by an `id`. */
const entryOf = (value: unknown): (string | SelectionEntry)[] => {
  const { id, key = id, name, ...fields } = plain(value);
  const known = text(value) ?? text(key);
  if (!known) return [];
  if (!isObject(value)) return [known];
  const path = list(record(value).path).map(plain);
  return [{ ...fields, key: known, name: text(name), path }];
};

const numberOr = (value: unknown, standard: number): number =>
  Number.isFinite(Number(value ?? Number.NaN)) ? Number(value) : standard;

export const optionsOf = (request: Rec): Options => ({
  type: text(request.type) ?? 'any',
  title: text(request.title) ?? getText('chooseAny.title', '选择会话对象或部门'),
  multiple: request.multiple !== false,
  min: numberOr(request.min, 1),
  max: numberOr(request.max, 999),
  limitTips: text(request.limitTips) ?? getText('chooseAny.max', '最多只能选择{max}个'),
  users: textsOf(request.users),
  selectedList: list(request.selectedUsers).flatMap(entryOf),
  disabledUsers: textsOf(request.disabledUsers),
  searchShow: request.searchShow !== false,
  expandType: text(request.expandType) ?? '1',
  deptFlat2Users: request.deptFlat2Users === true,
  init: rootsOf(request),
  recent: recentOf(request),
});
