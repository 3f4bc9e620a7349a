import { makeObservable, observable, observableRef } from 'mobx';
import { guardState, type RecordMap, recordMap, valueMap } from '../../../shared/state';
import type { MessageBody, MessageRecord } from '../../../shared/types';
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
  /** Messages before this one are missing, for instance when it was sent right after a broken link. */
  isApart?: boolean;
}

/** The newest messages of a conversation, oldest first. */
export type MessageWindow = readonly MessageListEntry[];

/** A state that messages of a channel have, by which they are chosen. */
export interface ChannelFilter {
  key: string | number;
  val: string;
  type: string;
  count: number;
}

/** An app that speaks in a channel, or all of them. */
export interface ChannelEntry {
  app_id: string | number;
  channel_id: string;
  val: string;
  key: string | number;
  /** Something waits for the user. */
  show_undo: boolean;
  app_config: readonly ChannelFilter[];
}

/** A message of the server's: its conversation with that one's type, and its id. */
export interface MessagePlace {
  sessionId: string;
  type: string;
  id: string;
}

/** What the user has made of a sent message, as long as the server doesn't have it. */
export interface Edit extends MessagePlace {
  order?: string | number;
  /** What the message is to say. Its pictures may still hold their files. */
  msg: MessageBody;
  /** When those versions of the message were written that it may take the place of, in seconds. */
  replaces: readonly number[];
  /** A refused one waits for what the user decides. Of a recalled message, these words are left. */
  stage: 'underway' | 'refused' | 'recalled';
}

export class MessageState {
  /** The message to scroll to, maybe followed by ",fromScroll" or ",fromScroll,bottomScroll". */
  searchId: string | null = null;
  readonly messageList = valueMap<MessageWindow>();
  readonly messageInfo: RecordMap<MessageRecord> = recordMap();
  /** By the message's id, as all that follows it. Quotes, copies and the list of conversations keep to the message. */
  readonly edits = valueMap<Edit>();
  /** The messages that the user is taking back. */
  readonly recalls = valueMap<MessagePlace>();
  readonly atInfo = valueMap<unknown>();
  /** Older messages of the open conversation, or those around one that the user has jumped to. */
  historyMsgsList: MessageWindow = [];
  hisMsgsTopNoMore = false;
  /** Whether the history continues into the window without a gap. */
  hisMsgsBottomNoMore = false;
  /** The history is shown in place of the window. */
  isHisListMod = false;
  /** The user reads further up in the open conversation. */
  isReadingBack = false;
  /** Milliseconds of the deletion by message id. */
  readonly delMsgIds = valueMap<number>();
  /** What can be chosen in channels, by their conversation. */
  readonly appSortAppTree = valueMap<readonly ChannelEntry[]>();
  /** The chosen app, and its chosen filter. */
  appIndex = 0;
  configIndex = 0;
  /** The runs of similar messages in the open conversation. */
  foldDatas: FoldIndex = {};
  /** The ticked messages by their ids, for each conversation in which the user ticks some. */
  readonly multiMsgIds = valueMap<Readonly<Record<string, MessageRecord>>>();
  /**
   * The texts of voice messages by file id. They stay for the next user, since they belong to the
   * files.
   */
  readonly audioTexts = valueMap<string>();

  constructor() {
    makeObservable(this, {
      searchId: observable,
      historyMsgsList: observableRef,
      foldDatas: observableRef,
      hisMsgsTopNoMore: observable,
      hisMsgsBottomNoMore: observable,
      isHisListMod: observable,
      appIndex: observable,
      configIndex: observable,
      isReadingBack: observable,
    });
    guardState(this);
  }
}
