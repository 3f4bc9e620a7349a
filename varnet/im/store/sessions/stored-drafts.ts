import { loginText } from '../../../shared/page';
import { local } from '../../../shared/page/storage';
import { pageDatabase } from '../../../shared/page-db';
import { isMadeLike } from '../../../shared/page-db/records';
import { list, number, type Rec, record, text } from '../../../shared/values/read';
import type { DraftRecord } from './state';

type Drafts = Record<string, DraftRecord>;

const DRAFTS = 'drafts';
const OWNER = 'draftsUid';

const asideKey = (uid: string): string => `drafts_${uid}`;
const timeKey = (uid: string): string => `draftsTime_${uid}`;
const copyKey = (uid: string): string => `drafts_data_${uid}`;

const isItem = isMadeLike({ key: '', val: '', imgDraftId: '' });
const isPerson = isMadeLike({ uid: '', name: '' });
const isQuote = isMadeLike({ serverId: '', srvRootMsgId: '', origtxt: '', originJson: '' });

/** All were written by this store. Of a damaged one the text is left. */
function readDraft(stored: Rec): DraftRecord[] {
  const { txt, msgs, at, quote, ts, aside } = stored;
  if (typeof txt !== 'string') return [];
  const items = list(msgs) as DraftRecord['msgs'];
  const draft = {
    txt,
    ts: number(ts),
    at: list(at).filter(isPerson),
    msgs: items.every((item) => isItem(item) && item.key) ? items : [],
    quote: isQuote(quote) ? (quote as DraftRecord['quote']) : null,
    aside: aside ? readDraft(record(aside))[0] : null,
  };
  return [{ ...stored, ...draft }];
}

const readDrafts = (stored: unknown): Drafts =>
  Object.fromEntries(
    Object.entries(record(stored)).flatMap(([id, draft]) =>
      readDraft(record(draft)).map((one) => [id, one]),
    ),
  );

/**
 * Writes drafts to the page database, where they survive a crash: the browser may keep local
 * storage in memory for a minute.
 */
function copy(uid: string, time: number, drafts: Drafts): void {
  const pieces: [string, unknown][] = [['all', { time, drafts }]];
  // Delayed, so that a draft is deleted only after its message was written: writes run in their
  // order.
  setTimeout(() => void pageDatabase().setPieces(copyKey(uid), () => pieces.pop()));
}

/**
 * The drafts of whoever is logged in. Those of others who use this client lie aside meanwhile: nobody
 * else may see or send them, and they are there again when their writer comes back.
 */
export const storedDrafts = {
  load(): Drafts {
    const uid = loginText('uid');
    if (!uid) return {};
    const owner = text(local.get(OWNER)) ?? '';
    if (owner !== uid) {
      const others = local.get(DRAFTS);
      if (others) local.set(asideKey(owner), others);
      local.set(DRAFTS, local.get(asideKey(uid)) ?? {});
      local.remove(asideKey(uid));
      local.set(OWNER, uid);
    }
    return readDrafts(local.get(DRAFTS));
  },

  save(owner: string, drafts: Drafts): void {
    const isLoaded = text(local.get(OWNER)) === owner;
    local.set(isLoaded ? DRAFTS : asideKey(owner), drafts);
    copy(owner, Date.now(), drafts);
  },

  /** Notes that the page has ended properly: its stored drafts are complete. */
  close(owner: string): void {
    local.set(timeKey(owner), Date.now());
  },

  /** The drafts written since the last page that ended properly; empty if `load` has read them all. */
  async afterCrash(uid: string): Promise<Drafts | undefined> {
    for await (const [, data] of pageDatabase().getPieces(copyKey(uid))) {
      const { time, drafts } = record(data);
      const isLater = Number(time) > Number(local.get(timeKey(uid)));
      if (isLater) return readDrafts(drafts);
    }
    return undefined;
  },
};
