/*
 * Shows the picker with made-up data in three forms: choosing several people, choosing one, and
 * waiting for a tree that isn't given. Each button calls `open`, which puts a `Tree` into a
 * `ShowDom` of its own and plays the server by answering `onExpand` after a moment. The size of
 * the choice comes back through `onSelectedChange` to the label of the first button.
 */
import { useState } from 'react';
import type { Specimen, SpecimenProps } from '../../../../../gallery/entry';
import { Button } from '../button';
import { ShowDom } from '../super-dom';
import { Tree } from './index';
import type { PickerItem, TreeProps } from './types';

/**
 * The first three fill the recent chats and the other two the company, so nobody stands in both
 * when the picker opens.
 */
const PEOPLE = [
  ['3', '李四'],
  ['1', 'Emma Brown', '外部'],
  ['5', '王小明'],
  ['6', 'Wolfeschlegelsteinhausen, Hubert B.'],
  ['2', '孙国强'],
] as const;

const person = ([key, name, small]: readonly [string, string, string?]): PickerItem => ({
  key,
  name,
  small,
  itemType: 'user',
});

/**
 * `more` is spread last, so the company can replace the folder icon. A department without
 * `children` still gets `isChildren`, which says that there is something to load.
 */
const dept = (key: string, name: string, more: Partial<PickerItem>): PickerItem => ({
  key,
  name,
  icon: 'folder',
  itemType: 'dept',
  isChildren: true,
  ...more,
});

/**
 * Keys are a 9 with the index behind it: 90, 91 and so on up to 94999 for 5000 people. Departments
 * filled from here share their first keys, so the same people then stand in several places.
 */
const crowd = (count: number): PickerItem[] =>
  Array.from({ length: count }, (_, at) => person([`9${at}`, `同事${at + 1}`]));

const recent: PickerItem = {
  key: 'myLastSession',
  name: '最近聊天',
  icon: 'group',
  expand: true,
  isCheckedShow: false,
  children: PEOPLE.slice(0, 3).map(person),
};

const tree: PickerItem[] = [
  dept('0', '明远科技有限公司', {
    icon: 'company',
    small: '(1286)',
    expand: true,
    childrenNumber: 1286,
    children: [
      ...PEOPLE.slice(3).map(person),
      dept('10', '产品研发中心', { small: '(412)', childrenNumber: 412 }),
      dept('11', '市场与销售', { small: '(5000)', childrenNumber: 5000 }),
    ],
  }),
];

function open(props: TreeProps): void {
  const host = new ShowDom();
  const close = () => host.remove();
  host.init(
    <Tree
      visible
      rdom={host}
      expandType="1"
      onClose={close}
      onClickBtn={close}
      onExpand={({ key }, show) => {
        // Department 11 gets enough people to try the windowed list, the others a dozen.
        setTimeout(() => show(key === '11' ? crowd(5000) : crowd(12)), 300);
      }}
      {...props}
    />,
  );
}

function Show({ words }: SpecimenProps) {
  const [count, setCount] = useState(0);
  const selectedList = [{ key: '3', name: '李四', isDel: false }, person(PEOPLE[1])];
  return (
    <div className="row">
      <Button
        onClick={() =>
          open({
            title: words('选择联系人', 'Choose people'),
            treeBefore: [recent],
            tree,
            selectedList,
            // Counts entries and not people, so a department chosen as a whole adds one.
            onSelectedChange: ({ list }) => setCount(list.length),
          })
        }
      >
        {words('选择联系人', 'Choose people')} {count || ''}
      </Button>
      <Button
        onClick={() =>
          open({ title: words('转让群主', 'New owner'), type: 'radio', tree: PEOPLE.map(person) })
        }
      >
        {words('只选一人', 'Choose one')}
      </Button>
      <Button onClick={() => open({ title: words('创建群聊', 'New group') })}>
        {words('数据加载中', 'Still loading')}
      </Button>
    </div>
  );
}

export default { title: ['选择联系人', 'Choosing people'], Show } satisfies Specimen;
