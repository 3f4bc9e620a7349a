/*
 * Lets apps have people or departments chosen from the organisation's tree, and look departments
 * up by id. Both dialogs read the app's loosely typed fields, go through choose in the picker
 * module, and translate its entries into the records that apps expect. The lookup opens nothing
 * and asks the server directly.
 */
import { isResSuccess } from '../../../shared/answers/answer';
import { getText } from '../../../shared/lang';
import { imServices, mainIo } from '../../../shared/page';
import { list, number, record, text } from '../../../shared/values/read';
import { type Group, type Handler, organisation } from '../types';
import { choose, personOf } from './picker';
import { isOn, textsOf } from './switches';

const OWN_DEPTS = '-1';
const PEOPLE = ['0', '-2', OWN_DEPTS].map((key) => ({ key, selectDept: false }));

/**
 * Item types that count as people in complexPicker; whatever has another type, or none, is
 * returned as a department.
 */
const USERS = ['user', 'cloudUser', 'groupUser', 'account'];

/**
 * The fields may lie in the entry itself or in its datas; where both have one, the value in datas
 * wins.
 */
const departmentOf = (entry: unknown) => {
  const { datas, ...others } = record(entry);
  const { dept_name, dept_id, dept_mem_num, fdept_disabled_num } = { ...others, ...record(datas) };
  return {
    name: dept_name,
    departmentId: dept_id,
    userCount: number(dept_mem_num) - number(fdept_disabled_num),
  };
};

/** Departments come as ids, or as records with one. */
const deptsOf = (values: unknown): string[] =>
  list(values).flatMap((one) => text(one) || text(record(one).id) || []);

const titleOf = (title: unknown): string => text(title) || getText('chooseAny.people', '选人');

const choosePeople: Handler = async (data) => {
  const { multiple, selectedUsers, disabledUsers, max, isNeedSearch, title, ...more } =
    record(data);
  // A max of zero or less is left out instead of being passed on as a limit. chosen is missing
  // when the picker was closed without a button, hence the empty default.
  const { button, chosen = [] } = await choose({
    type: isOn(multiple, true) ? 'check' : 'radio',
    title: titleOf(title),
    init: PEOPLE,
    treeBefore: imServices()?.recentPeople(),
    selectedList: textsOf(selectedUsers),
    disableKeys: textsOf(disabledUsers),
    ...(number(max) > 0 && { max: number(max) }),
    searchShow: isOn(isNeedSearch, true),
    isNeedExactSearch: isOn(more.isNeedExactSearch),
    zIndex: text(more.zIndex) || undefined,
  });
  if (button !== 'ok') return { buttonType: 'cancel' };
  return { buttonType: 'ok', users: chosen.map(personOf) };
};

const complexPicker: Handler = async (data) => {
  const { startWithDepartmentId, selectedUsers, disabledUsers, ...more } = record(data);
  const { selectedDepartments, disabledDepartments, max, isNeedSearch, title } = more;
  const start = text(startWithDepartmentId) || '0';
  // Departments carry their type next to the key, whereas users are given as bare ids; both are
  // preselected in one list.
  const depts = deptsOf(selectedDepartments).map((key) => ({ key, type: 'dept' }));
  const { button, chosen = [] } = await choose({
    type: 'check',
    title: titleOf(title),
    init: [{ key: start, selectDept: true }],
    selectedList: [...depts, ...textsOf(selectedUsers)],
    disableKeys: [...textsOf(disabledUsers), ...deptsOf(disabledDepartments)],
    ...(number(max) > 0 && { max: number(max) }),
    searchShow: isOn(isNeedSearch, true) && start === OWN_DEPTS,
    // Searching is offered only when the tree starts at the user's own departments. Their keys are
    // fetched first and passed to the search, which then runs with the typed words.
    onSearchChange: async (words, show, source, event) => {
      const own = await source.getSelfDept({});
      return source.getSearch(
        own.map(({ key }) => key),
        event,
      )(words, show);
    },
  });
  if (button !== 'ok') return { buttonType: 'cancel' };
  // The type of the first entry in path takes precedence over the item's own: with 'cloudUser'
  // there, the item is a person whatever its itemType says.
  const isUser = ({ path, itemType }: (typeof chosen)[number]) =>
    USERS.includes(path?.[0]?.itemType ?? itemType ?? '');
  return {
    buttonType: 'ok',
    users: chosen.filter(isUser).map(personOf),
    departments: chosen
      .filter((entry) => !isUser(entry))
      .map(({ key, name, avatar = '', path }) => {
        // Apps get the count as text, '0' where the number of children is unknown.
        const count = String(path?.[0]?.childrenNumber || '0');
        return { name, avatar, id: key, count };
      }),
  };
};

const getDepartmentInfo: Handler = async (data) => {
  const { departmentIds, corpId } = record(data);
  if (!Array.isArray(departmentIds)) return { _code: '1' };
  const answer = await mainIo()?.contacts.GoGetDeptInfo({
    other_cid: text(corpId) ?? '',
    dept_ids: textsOf(departmentIds),
  });
  // Without an answer there is just _code; otherwise the server's fields are kept, and _code is
  // written last so that it can't be overwritten by them.
  if (!answer || !isResSuccess(answer)) return { ...answer, _code: -1 };
  return { departments: list(answer.depts).map(departmentOf) };
};

export const contact: Group = {
  choose: organisation(choosePeople, { opens: 'dialog' }),
  complexPicker: organisation(complexPicker, { opens: 'dialog' }),
  getDepartmentInfo: organisation(getDepartmentInfo),
};
