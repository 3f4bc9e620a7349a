import { action } from 'mobx';
import { BUCKETS, type BucketName, type SearchState } from './state';

/** The one row of all results that Enter opens. */
export function selection(state: SearchState) {
  return {
    /** Moves it; with `subIndex` to a message within a conversation. Says whether there is such a row. */
    hoverSearchItem: action(
      '让某个搜索展示元素处于hover状态',
      (name: BucketName, index: number, subIndex?: number): boolean => {
        for (const other of BUCKETS) {
          if (state[other].inSelectIndex !== -1) {
            state[other] = { ...state[other], inSelectIndex: -1 };
          }
        }
        const bucket = state[name];
        if (!bucket?.list[index]) return false;
        const list =
          subIndex === undefined
            ? bucket.list
            : bucket.list.map((entry, at) => ({
                ...entry,
                inSelectIndex: at === index ? subIndex : -1,
              }));
        state[name] = { ...bucket, list, inSelectIndex: index };
        return true;
      },
    ),
  };
}

export type SearchSelection = ReturnType<typeof selection>;
