import type { PickerItem, RootRequest } from 'component-kit';
import { word } from '../web-pc-lang';
import type { departments } from './departments';
import type { groups } from './groups';
import { deptNode } from './items';
import type { people } from './people';
import { text } from './read';

type Parts = ReturnType<typeof people> & ReturnType<typeof departments> & ReturnType<typeof groups>;

type Roots = Readonly<Record<string, (source: Parts, request: RootRequest) => Promise<PickerItem>>>;

const LOADED = 'user-dept';

async function department(source: Parts, key: string, { selectDept }: RootRequest) {
  const [dept, children] = await Promise.all([
    source.getDept(key),
    source.getWhole({ key, type: LOADED, selectDept }),
  ]);
  const { dept_mem_num: count } = dept;
  // If the request failed, the user can still open the root, which asks again.
  const name = text(dept.dept_name) || word('organisation');
  return { ...deptNode({ id: key, name, count, type: LOADED, selectDept }), children };
}

/**
 * A list that is no department, such as the user's groups. Its tick chooses all that it holds,
 * never the list itself.
 */
const listOf = (key: string, title: string, request: RootRequest, children: PickerItem[]) => ({
  key,
  name: word(title),
  icon: 'group',
  isExpand: true,
  isCheckedShow: request.selectDept !== false,
  isSelected: false,
  children,
});

const ROOTS: Roots = {
  '0': async (source, request) => ({
    ...(await department(source, '0', request)),
    icon: 'company',
  }),
  '-1': async (source, request) => {
    const { selectDept } = request;
    const depts = await source.getSelfDept({ type: LOADED, selectDept });
    return listOf('-1', 'myDept', request, depts);
  },
  '-2': async (source, request) =>
    listOf('-2', 'cloudUser', request, await source.getCloudUserList()),
  '-3': async (source, request) =>
    listOf('-3', 'myGroup', { ...request, selectDept: false }, await source.getGroupList()),
  '-4': async (source, { uid, account }) => {
    const found = uid
      ? await source.getUserInfo({ users: [text(uid)] })
      : await source.getUserInfoAcc({ account: [text(account)] });
    const key = text(uid || account);
    return found[0] ?? { key, name: key, isChangeChecked: false, isSelected: false };
  },
  '-5': (source, request) => department(source, text(request.dept), request),
};

/** A root with its first level. */
export async function rootOf(source: Parts, request: RootRequest): Promise<PickerItem> {
  const { key = '0', props } = request;
  const make = ROOTS[key] ?? ((main) => department(main, key, request));
  return { ...(await make(source, request)), ...props };
}
