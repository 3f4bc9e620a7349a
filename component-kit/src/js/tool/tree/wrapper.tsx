import {
  type DataSource,
  type PickerItem,
  type SelectionEntry,
  type SourceProps,
  Tree,
} from 'component-kit';
import { isEqualWith } from 'lodash-es';
import { isValidElement, useEffect, useRef, useState } from 'react';
import { preselected } from './preselected';

const ROOTS = [{ key: '0' }, { key: '-2' }, { key: '-1' }];

interface Loaded {
  tree?: PickerItem[];
  selectedList: SelectionEntry[];
  /** Makes the picker begin anew. */
  uc: number;
}

/**
 * Compares React elements by type and properties only: their other fields lead to the whole page
 * that drew them.
 */
const areElementsEqual = (one: unknown, other: unknown): boolean | undefined =>
  isValidElement(one) && isValidElement(other)
    ? one.type === other.type && isSame(one.props, other.props)
    : undefined;

const isSame = (one: unknown, other: unknown): boolean =>
  one === other || isEqualWith(one, other, areElementsEqual);

/**
 * Tells whether a value differs from the last one in content. Screens make new lists with each
 * redraw.
 */
function useChange<Value>(): (value: Value) => boolean {
  const last = useRef<{ value: Value }>(undefined);
  return (value) => {
    const isNew = !last.current || !isSame(last.current.value, value);
    last.current = { value };
    return isNew;
  };
}

/** Loads one part of the picker. A later request makes the answers to earlier ones void. */
function useNewest() {
  const newest = useRef(0);
  useEffect(
    () => () => {
      newest.current += 1;
    },
    [],
  );
  return async function load<Value>(value: Promise<Value>, use: (value: Value) => void) {
    newest.current += 1;
    const own = newest.current;
    const found = await value;
    if (own === newest.current) use(found);
  };
}

interface Props<Source extends DataSource> extends SourceProps<Source> {
  api: Source;
}

/** A picker with its data source: loads the roots and completes what is chosen at the start. */
export function SourceTree<Source extends DataSource>(props: Props<Source>) {
  const { api, init = ROOTS, tree, selectedList = [], show, ...others } = props;
  const { visible = show, onSearchChange, onExpand } = others;
  const [loaded, setLoaded] = useState<Loaded>({ tree, selectedList: [], uc: 1 });
  const isNewTree = useChange<typeof tree>();
  const isNewInit = useChange<typeof init>();
  const isNewList = useChange<typeof selectedList>();
  const loadTree = useNewest();
  const loadList = useNewest();

  const put = (part: Partial<Loaded>) =>
    setLoaded((before) => ({ ...before, ...part, uc: before.uc + 1 }));

  useEffect(() => {
    if (!visible) return;
    if (tree) {
      if (isNewTree(tree)) put({ tree });
    } else if (isNewInit(init))
      void loadTree(api.initData(init), (roots) => put({ tree: [roots].flat() }));
    if (isNewList(selectedList) && (selectedList.length > 0 || loaded.selectedList.length > 0)) {
      void loadList(preselected(api, selectedList), (list) => put({ selectedList: list }));
    }
  });

  return (
    <Tree
      expandType="1"
      max={1000}
      {...others}
      {...loaded}
      visible={visible}
      onSearchChange={
        onSearchChange
          ? (text, show, event) => onSearchChange(text, show, api, event)
          : api.getSearch
      }
      onExpand={onExpand ?? api.onExpand}
    />
  );
}
