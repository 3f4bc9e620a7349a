/*
 * Completes the options with which `AppSdk` opens its pickers. Precedence lies in the order of the
 * object spreads: what is written later wins, so moving a line across `...options` changes whether
 * callers can set it. The node settings are shared between calls, whereas texts and selection
 * lists are made afresh.
 */
import { words } from '../../language';
import { type Fields, isFields, list } from '../util/read';

const node = (selectDept: boolean, isCheckedShow: boolean) => ({
  selectDept,
  props: { isCheckedShow },
});

const closedNode = node(false, false);
/** Its departments can be chosen; the node itself has no check box. */
const departmentNode = node(true, false);
const openNode = node(true, true);

/**
 * The setting for recent conversations; `type` says which kinds are offered.
 */
const recent = (type: string) => ({ type, extDisable: false, isCheckedShow: false });

/**
 * A function, so that the words are looked up at each call and no two pickers share a selection
 * array.
 */
const people = () => ({
  multiple: true,
  max: 1000,
  limitTips: words().host.picker.limit,
  selectedUsers: [],
  disabledUsers: [],
});

const noNodes = {
  corpNodeConf: false,
  deptNodeConf: false,
  exteNodeConf: false,
  groupNodeConf: false,
  lastConvConf: false,
};

/**
 * The settings of each picker: its defaults, then the caller's options, then those that callers
 * can't change.
 */
export const pickers = {
  choose: (options: Fields): Fields => ({
    title: words().host.picker.people,
    ...people(),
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

  // Both selections are taken out of `options`, so `selectedDepartments` doesn't travel on. Users
  // `[7]` and departments `[12]` become `selectedUsers: [7, { id: 12, type: 'dept' }]`.
  complexPicker({ selectedUsers, selectedDepartments, ...options }: Fields): Fields {
    const departments = list(selectedDepartments).map((item) =>
      isFields(item) ? item : { id: item, type: 'dept' },
    );
    // `expandType` stands before the options here, so callers can change it; in `choose` it stands
    // after them and is fixed.
    return {
      title: words().host.picker.peopleOrDepartments,
      ...people(),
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

  // `users` starts empty, which `AppSdk.multipleChoose` takes as missing. `noNodes` comes last and
  // turns off whatever nodes the caller asked for.
  multipleChoose: (options: Fields): Fields => ({
    title: words().host.picker.several,
    ...people(),
    users: [],
    ...options,
    searchShow: false,
    type: 'user',
    ...noNodes,
  }),

  /** Goes through `multipleChoose` and its layers. */
  customChoose: (options: Fields): Fields => ({
    title: words().host.picker.one,
    users: [],
    selectedUsers: [],
    disabledUsers: [],
    ...options,
    multiple: false,
  }),

  // `multiple: false` is only a default here: a caller may ask for several conversations.
  pickConversation: (options: Fields): Fields => ({
    title: words().host.picker.conversation,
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
