import { action, reaction } from 'mobx';
import { kindOf, messageFormat } from '../../../shared/messages';
import { loginText, mainState } from '../../../shared/page';
import type { MessageRecord } from '../../../shared/types';
import { text } from '../../../shared/values/read';
import type { States } from '../states';
import { isOnlyHere } from './records';
import { similarTo } from './similar';
import type { MessageWindow } from './state';

/** Where a message stands among similar ones. */
interface FoldPlace {
  /** Number of its run. */
  gid: number;
  /** Its place in the run. */
  fid: number;
}

interface FoldRun {
  gid: number;
  /** How many similar ones follow the first. */
  len: number;
  folded: boolean;
}

/** The places by "m_" and the message's id, the runs by "g_" and their number. */
export type FoldIndex = Readonly<Record<string, FoldPlace | FoldRun>>;

export type FoldData = Partial<FoldPlace & FoldRun>;

const NOTHING: FoldData = {};

const placeIn = (index: FoldIndex, id: string) => index[`m_${id}`] as FoldPlace | undefined;
const runIn = (index: FoldIndex, gid?: number) => index[`g_${gid}`] as FoldRun | undefined;

/** Summaries by message record. A changed message is another record, so each is summed up once. */
const summaries = new WeakMap<object, string>();

function summaryOf({ msg }: Pick<MessageRecord, 'msg'>): string {
  const known = summaries.get(msg);
  if (known !== undefined) return known;
  const summary = messageFormat({ msg, assimilate: true }).text;
  summaries.set(msg, summary);
  return summary;
}

/** Brings the message that stands for a folded run into view, once the others have gone. */
function showFirst(gid: number): void {
  const first = `.im-content-list-item[data-fold-gid="${gid}"][data-fold-idx="0"]`;
  setTimeout(() => document.querySelector(first)?.scrollIntoView({ block: 'nearest' }));
}

/** Finds answers of many people that all say the same, which the list can show as one. */
export function messageFolding({ message: state, session }: Pick<States, 'message' | 'session'>) {
  const windowOf = () => state.messageList.get(session.current ?? '') ?? [];

  function textOf(id: string): string {
    const message = state.messageInfo.get(id);
    if (!message?.msg || state.delMsgIds.has(id)) return '';
    const { r, u } = message.msg;
    const isOwn = (message.fromId || u?.uid) === loginText('uid');
    const isLeftOut = mainState()?.mainInfo.msgFoldTxt && !kindOf(text(r?.type)).foldsAsText;
    return isOwn || isLeftOut ? '' : summaryOf(message);
  }

  function build(): FoldIndex {
    const index: Record<string, FoldPlace | FoldRun> = {};
    // Unsent messages are left out: they answer nobody yet, and may be many.
    const newest = windowOf().filter(({ id }) => !isOnlyHere(state.messageInfo.get(id)));
    const [first] = [...state.historyMsgsList.slice(0, 1), ...newest.slice(0, 1)];
    // Runs keep their numbers while newer messages take the place of the oldest.
    let gid = (placeIn(state.foldDatas, first?.id ?? '')?.gid ?? 0) - 1;
    let fid = 0;
    let lastId: string | undefined;
    let isSimilar = similarTo('');

    function close(): void {
      if (lastId === undefined) return;
      // A run that has got a new end folds again.
      const before = runIn(state.foldDatas, placeIn(state.foldDatas, lastId)?.gid);
      index[`g_${gid}`] = { gid, len: fid, folded: before?.folded ?? true };
    }
    function walk(entries: MessageWindow): void {
      for (const { id } of entries) {
        const words = textOf(id);
        if (isSimilar(words)) fid += 1;
        else {
          close();
          gid += 1;
          fid = 0;
          isSimilar = similarTo(words);
        }
        lastId = id;
        index[`m_${id}`] = { gid, fid };
      }
    }

    walk(state.historyMsgsList);
    isSimilar = similarTo('');
    // A message that is in both lists counts once.
    if (lastId !== undefined && lastId === newest[0]?.id) fid -= 1;
    walk(newest);
    close();
    return index;
  }

  /** A text that changes whenever the index has to be made anew. */
  function signature(): string {
    const { historyMsgsList: history, delMsgIds } = state;
    const newest = windowOf();
    const ends = [history[0], history.at(-1), newest[0], newest.at(-1)].map((end) => end?.id ?? '');
    const { msgFoldTxt } = mainState()?.mainInfo ?? {};
    return [
      history.length,
      newest.length,
      session.current,
      ...ends,
      delMsgIds.size,
      msgFoldTxt,
    ].join('_');
  }

  let lastSignature = '';
  const updateFoldData = action('更新折叠数据', (force = false): void => {
    if (!mainState()?.mainInfo.msgAutoFold) return;
    const now = signature();
    if (!force && now === lastSignature) return;
    lastSignature = now;
    state.foldDatas = build();
  });

  let stop: (() => void) | undefined;
  return {
    /** Keeps the index up to date from now on. */
    initFoldData(): void {
      stop?.();
      stop = reaction(
        () => mainState()?.mainInfo.msgAutoFold && signature(),
        () => updateFoldData(),
        { fireImmediately: true },
      );
    },
    updateFoldData,
    getFoldDataByMsgId(id = ''): FoldData {
      const place = placeIn(state.foldDatas, id);
      const run = runIn(state.foldDatas, place?.gid);
      return place && run ? { ...run, ...place } : NOTHING;
    },
    /** Without `folded`, unfolds a folded run and folds an open one. */
    foldedMessageByGid: action('折叠相似消息', (gid: number | string, folded?: boolean): void => {
      const run = runIn(state.foldDatas, Number(gid));
      if (!run) return;
      const isFolded = folded ?? !run.folded;
      state.foldDatas = { ...state.foldDatas, [`g_${run.gid}`]: { ...run, folded: isFolded } };
      if (isFolded) showFirst(run.gid);
    }),
  };
}
