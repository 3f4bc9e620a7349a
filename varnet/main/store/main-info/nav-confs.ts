import { debounce } from 'lodash-es';
import { action, runInAction } from 'mobx';
import { loginText } from '../../../shared/page';
import { pageDatabase } from '../../../shared/page-db';
import { applyDrop } from './nav-order';
import type { MainInfoState, NavConfs } from './state';

const WRITE_DELAY = 2000;

const snapshotKey = (uid: string): string => `nav_confs_${uid}`;
const NOTHING: NavConfs = { hideConf: {}, sortArr: [], workbenchPosReseted: false };

type Edit = (confs: NavConfs) => NavConfs;

/** The user's order of the items, and which of them stay on the column. */
export function navConfs(state: MainInfoState, dragged: { clearDragNavKey(): void }) {
  /** What the user has changed while nobody knows what is stored: it must not replace that. */
  let unread: { uid: string; edits: Edit[] } | undefined;

  async function read(uid: string): Promise<NavConfs | undefined> {
    const answer = await pageDatabase().getAnyStore<NavConfs>(snapshotKey(uid));
    return 'result' in answer ? { ...NOTHING, ...answer.result?.data } : undefined;
  }

  /** The stored order, with what the user has changed before it could be read. */
  function edited(uid: string, stored: NavConfs): NavConfs {
    const edits = unread?.uid === uid ? unread.edits : [];
    unread = undefined;
    return edits.reduce((confs, edit) => edit(confs), stored);
  }

  /** Answers whether the order here is made of the stored one. */
  async function catchUp(uid: string): Promise<boolean> {
    if (unread?.uid !== uid) return true;
    const stored = await read(uid);
    if (!stored || unread?.uid !== uid) return false;
    const confs = edited(uid, stored);
    if (stored.sortArr.length === 0) return true;
    runInAction(() => {
      const missing = state.navConfs.sortArr.filter((key) => !confs.sortArr.includes(key));
      state.navConfs = { ...confs, sortArr: [...confs.sortArr, ...missing] };
    });
    return true;
  }

  const writeIdxDbNavConfs = debounce(async () => {
    const uid = loginText('uid');
    if (uid && (await catchUp(uid)))
      await pageDatabase().setAnyStore(snapshotKey(uid), state.navConfs);
  }, WRITE_DELAY);

  function change(edit: Edit): void {
    state.navConfs = edit(state.navConfs);
    unread?.edits.push(edit);
    void writeIdxDbNavConfs();
  }

  return {
    writeIdxDbNavConfs,

    readIdxDbNavConfs: action(
      '从本地存储读取导航项的“常驻”、“排序”配置',
      async (): Promise<NavConfs> => {
        const uid = loginText('uid');
        if (!uid) return NOTHING;
        const stored = await read(uid);
        if (stored) return edited(uid, stored);
        if (unread?.uid !== uid) unread = { uid, edits: [] };
        // Soon, the disk may answer.
        void writeIdxDbNavConfs();
        return NOTHING;
      },
    ),

    setNavHide: action('修改主导航应用的常驻状态', (key: string, hide: boolean) => {
      const now = Date.now();
      change(({ hideConf: { [key]: _, ...rest }, ...confs }) => ({
        ...confs,
        hideConf: hide ? { ...rest, [key]: now } : rest,
      }));
    }),

    setNavConfByDrop: action(
      '通过拖拽结果修改导航项的常驻状态、排序位置',
      (item: string, target: string | undefined, before: boolean, intoOther: boolean) => {
        dragged.clearDragNavKey();
        if (item === target) return;
        const drop = { dragged: item, target, before, intoOther };
        const now = Date.now();
        change((confs) => applyDrop(confs, drop, now));
      },
    ),
  };
}

export type NavConfActions = ReturnType<typeof navConfs>;
