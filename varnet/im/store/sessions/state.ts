import { makeObservable, observable, observableRef } from 'mobx';
import { guardState, type RecordMap, recordMap, requireAction } from '../../../shared/state';
import type { QuoteDraft, SessionRecord } from '../../../shared/types';

/** What sorts a conversation. All times are seconds of the server's clock. */
export interface SessionListEntry {
  id: string;
  updateTime: string;
  topTime: string;
  sortWeight: number;
}

/** Where the last synchronisation of the list ended. */
export interface ListCursor {
  cli_conversation_uc?: string;
  cli_max_msg_id?: string;
}

/** What the user has written and not sent. */
export interface DraftRecord {
  txt: string;
  /** Pictures are named by `imgDraftId`; their files lie in the page database. */
  msgs: { key: string; val?: string; imgDraftId?: string; [field: string]: unknown }[];
  quote: QuoteDraft | null;
  /** What waits for the end of an edit. */
  aside?: Pick<DraftRecord, 'txt' | 'msgs' | 'quote'> | null;
  /** When `txt` last changed. */
  ts: number;
  [field: string]: unknown;
}

export class SessionState {
  // Never changed in place like all state, but not frozen: that would look at thousands of entries for
  // each new message.
  readonly #list = observable.box<readonly SessionListEntry[]>([], { deep: false });
  readonly sessionInfo: RecordMap<SessionRecord> = recordMap();
  sesListUc: ListCursor = {};
  /** The open conversation: "-1" for none, null after the entry of the folded groups was chosen. */
  current: string | null = '-1';
  settingSwitch = false;
  pinMsgsSwitch = false;
  readonly drafts: RecordMap<DraftRecord> = recordMap();

  constructor() {
    makeObservable(this, {
      sesListUc: observableRef,
      current: observable,
      settingSwitch: observable,
      pinMsgsSwitch: observable,
    });
    guardState(this);
  }

  /** In the order of display. */
  get sessionList(): readonly SessionListEntry[] {
    return this.#list.get();
  }

  set sessionList(list: readonly SessionListEntry[]) {
    requireAction();
    this.#list.set(list);
  }
}
