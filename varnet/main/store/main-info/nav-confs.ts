import { debounce } from 'lodash-es';
import { action } from 'mobx';
import { loginText } from '../../../shared/page';
import { pageDatabase } from '../../../shared/page-db';
import { applyDrop } from './nav-order';
import type { MainInfoState, NavConfs } from './state';

const WRITE_DELAY = 2000;

const snapshotKey = (uid: string): string => `nav_confs_${uid}`;

/** The user's order of the items, and which of them stay on the column. */
export function navConfs(state: MainInfoState, dragged: { clearDragNavKey(): void }) {
  const writeIdxDbNavConfs = debounce(async () => {
    const uid = loginText('uid');
    if (uid) await pageDatabase().setAnyStore(snapshotKey(uid), state.navConfs);
  }, WRITE_DELAY);

  return {
    writeIdxDbNavConfs,

    readIdxDbNavConfs: action(
      '从本地存储读取导航项的“常驻”、“排序”配置',
      async (): Promise<NavConfs> => {
        const uid = loginText('uid');
        const answer = uid && (await pageDatabase().getAnyStore<NavConfs>(snapshotKey(uid)));
        const stored = answer && 'result' in answer ? answer.result?.data : undefined;
        return { hideConf: {}, sortArr: [], workbenchPosReseted: false, ...stored };
      },
    ),

    setNavHide: action('修改主导航应用的常驻状态', (key: string, hide: boolean) => {
      const { [key]: _, ...rest } = state.navConfs.hideConf;
      const hideConf = hide ? { ...rest, [key]: Date.now() } : rest;
      state.navConfs = { ...state.navConfs, hideConf };
      void writeIdxDbNavConfs();
    }),

    setNavConfByDrop: action(
      '通过拖拽结果修改导航项的常驻状态、排序位置',
      (item: string, target: string | undefined, before: boolean, intoOther: boolean) => {
        dragged.clearDragNavKey();
        if (item === target) return;
        const drop = { dragged: item, target, before, intoOther };
        state.navConfs = applyDrop(state.navConfs, drop, Date.now());
        void writeIdxDbNavConfs();
      },
    ),
  };
}

export type NavConfActions = ReturnType<typeof navConfs>;
