import { debounce } from 'lodash-es';
import { action, runInAction } from 'mobx';
import { loginText } from '../../../shared/page';
import { pageDatabase } from '../../../shared/page-db';
import { applyDrop } from './nav-order';
import type { MainInfoState, NavConfs } from './state';

const WRITE_DELAY = 2000;

const snapshotKey = (): string => `nav_confs_${loginText('uid')}`;
/** Each organisation has apps of its own. */
const reader = (): string => `${loginText('cid')}_${loginText('uid')}`;
const NOTHING: NavConfs = { hideConf: {}, sortArr: [], workbenchPosReseted: false };

type Edit = (confs: NavConfs) => NavConfs;

/** The user's order of the items, and which of them stay on the column. */
export function navConfs(state: MainInfoState, dragged: { clearDragNavKey(): void }) {
  /** For whom the order here is made of the stored one. */
  let readFor = '';
  /** What the user has changed while nobody knows what is stored: it must not replace that. */
  let unread: { reader: string; edits: Edit[] } | undefined;

  /** The next user's order replaces the one that is here. */
  function isRead(): boolean {
    if (readFor !== reader()) readFor = '';
    return readFor !== '';
  }

  async function read(): Promise<NavConfs | undefined> {
    const answer = await pageDatabase().getAnyStore<NavConfs>(snapshotKey());
    return 'result' in answer ? { ...NOTHING, ...answer.result?.data } : undefined;
  }

  /** The stored order, with what the user has changed before it could be read. */
  function edited(me: string, stored: NavConfs): NavConfs {
    const edits = unread?.reader === me ? unread.edits : [];
    unread = undefined;
    readFor = me;
    return edits.reduce((confs, edit) => edit(confs), stored);
  }

  /** Answers whether the order here is made of the stored one. */
  async function catchUp(): Promise<boolean> {
    const me = reader();
    if (isRead()) return true;
    const stored = await read();
    if (!stored || reader() !== me) return false;
    if (isRead()) return true;
    const confs = edited(me, stored);
    if (stored.sortArr.length === 0) return true;
    runInAction(() => {
      const missing = state.navConfs.sortArr.filter((key) => !confs.sortArr.includes(key));
      state.navConfs = { ...confs, sortArr: [...confs.sortArr, ...missing] };
    });
    return true;
  }

  const writeIdxDbNavConfs = debounce(async () => {
    if (loginText('uid') && (await catchUp()))
      await pageDatabase().setAnyStore(snapshotKey(), state.navConfs);
  }, WRITE_DELAY);

  function change(edit: Edit): void {
    const me = reader();
    state.navConfs = edit(state.navConfs);
    if (!isRead()) {
      if (unread?.reader !== me) unread = { reader: me, edits: [] };
      unread.edits.push(edit);
    }
    void writeIdxDbNavConfs();
  }

  return {
    writeIdxDbNavConfs,

    readIdxDbNavConfs: action(
      '从本地存储读取导航项的“常驻”、“排序”配置',
      async (): Promise<NavConfs> => {
        if (!loginText('uid')) return NOTHING;
        // What the user has just changed may not be on the disk yet.
        if (isRead()) return state.navConfs;
        const me = reader();
        const stored = await read();
        if (stored) return edited(me, stored);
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
