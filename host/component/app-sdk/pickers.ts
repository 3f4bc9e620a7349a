import { type Fields, isFields, list } from '../util/read';

const node = (selectDept: boolean, isCheckedShow: boolean) => ({
  selectDept,
  props: { isCheckedShow },
});

const closedNode = node(false, false);
/** Its departments can be chosen; the node itself has no check box. */
const departmentNode = node(true, false);
const openNode = node(true, true);

const recent = (type: string) => ({ type, extDisable: false, isCheckedShow: false });

const people = {
  multiple: true,
  max: 1000,
  limitTips: '最多只能选择{max}个联系人',
  selectedUsers: [],
  disabledUsers: [],
};

const noNodes = {
  corpNodeConf: false,
  deptNodeConf: false,
  exteNodeConf: false,
  groupNodeConf: false,
  lastConvConf: false,
};

/** Each picker's record: its defaults, over them the caller's options, over those what nobody changes. */
export const pickers = {
  choose: (options: Fields): Fields => ({
    title: '选择联系人',
    ...people,
    searchShow: true,
    ...options,
    expandType: '1',
    type: 'user',
    corpNodeConf: closedNode,
    deptNodeConf: closedNode,
    exteNodeConf: closedNode,
    groupNodeConf: false,
    lastConvConf: recent('single'),
  }),

  complexPicker({ selectedUsers, selectedDepartments, ...options }: Fields): Fields {
    const departments = list(selectedDepartments).map((item) =>
      isFields(item) ? item : { id: item, type: 'dept' },
    );
    return {
      title: '通过人或部门选择联系人',
      ...people,
      searchShow: true,
      expandType: '1',
      ...options,
      selectedUsers: [...list(selectedUsers), ...departments],
      type: 'userAndDept',
      corpNodeConf: departmentNode,
      deptNodeConf: openNode,
      exteNodeConf: openNode,
      groupNodeConf: false,
      lastConvConf: recent('single'),
    };
  },

  multipleChoose: (options: Fields): Fields => ({
    title: '选择联系人（多选）',
    ...people,
    users: [],
    ...options,
    searchShow: false,
    type: 'user',
    ...noNodes,
  }),

  /** Goes through `multipleChoose` and its layers. */
  customChoose: (options: Fields): Fields => ({
    title: '选择联系人（单选）',
    users: [],
    selectedUsers: [],
    disabledUsers: [],
    ...options,
    multiple: false,
  }),

  pickConversation: (options: Fields): Fields => ({
    title: '选择会话',
    multiple: false,
    searchShow: true,
    ...options,
    expandType: '1',
    type: 'conversation',
    corpNodeConf: closedNode,
    deptNodeConf: closedNode,
    exteNodeConf: closedNode,
    groupNodeConf: closedNode,
    lastConvConf: recent('singleAndGroup'),
  }),
};
