import { makeObservable, observable, observableRef } from 'mobx';
import { guardState, type RecordMap, recordMap, valueMap } from '../../../shared/state';
import type { MessageRecord } from '../../../shared/types';
import type { FoldIndex } from './folding';

/** A message's place in a conversation. */
export interface MessageListEntry {
  /** The server's id; while the message is on its way, the id that this client gave it. */
  id: string;
  clientId?: string;
  /** Seconds. */
  time: number;
  order: number;
  app_id?: string;
  app_msg_status?: string;
  /** Messages before it are missing, as after an own one that met a link which had just come back. */
  isApart?: boolean;
}

/** The newest messages of a conversation, oldest first. */
export type MessageWindow = readonly MessageListEntry[];

export class MessageState {
  /** The message to scroll to, maybe followed by ",fromScroll" or ",fromScroll,bottomScroll". */
  searchId: string | null = null;
  readonly messageList = valueMap<MessageWindow>();
  readonly messageInfo: RecordMap<MessageRecord> = recordMap();
  readonly atInfo = valueMap<unknown>();
  /** Older messages of the open conversation, or those around one that the user has jumped to. */
  historyMsgsList: MessageWindow = [];
  hisMsgsTopNoMore = false;
  /** The history reaches the window. */
  hisMsgsBottomNoMore = false;
  /** The history is shown in place of the window. */
  isHisListMod = false;
  /** Milliseconds of the deletion by message id. */
  readonly delMsgIds = valueMap<number>();
  /** The runs of similar messages in the open conversation. */
  foldDatas: FoldIndex = {};
  /** The ticked messages by their ids, for each conversation in which the user ticks some. */
  readonly multiMsgIds = valueMap<Readonly<Record<string, MessageRecord>>>();
  /** The words of voices by file id. They belong to the files, whoever is logged in. */
  readonly audioTexts = valueMap<string>();

  constructor() {
    makeObservable(this, {
      searchId: observable,
      historyMsgsList: observableRef,
      foldDatas: observableRef,
      hisMsgsTopNoMore: observable,
      hisMsgsBottomNoMore: observable,
      isHisListMod: observable,
    });
    guardState(this);
  }
}
