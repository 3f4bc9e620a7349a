import {
  type DataSource,
  type PickerItem,
  type SelectionEntry,
  type SourceProps,
  Tree,
} from 'component-kit';
import { cloneDeep, isEqual } from 'lodash-es';
import { useEffect, useRef, useState } from 'react';
import { preselected } from './preselected';

const ROOTS = [{ key: '0' }, { key: '-2' }, { key: '-1' }];

interface Loaded {
  tree?: PickerItem[];
  selectedList: SelectionEntry[];
  /** Makes the picker begin anew. */
  uc: number;
}

/**
 * Whether a value differs from the last one. The same list is the same even when its owner has written
 * into it; another one is compared with what the last one held when it was given.
 */
function useChange<Value>(): (value: Value) => boolean {
  const last = useRef<{ value: Value; copy: Value }>(undefined);
  return (value) => {
    const before = last.current;
    if (before && (before.value === value || isEqual(before.copy, value))) return false;
    last.current = { value, copy: cloneDeep(value) };
    return true;
  };
}

/** What is on its way for a part of the picker; a later request makes an earlier one void. */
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
    } else if (isNewInit(init)) void loadTree(api.initData(init), (roots) => put({ tree: roots }));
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
