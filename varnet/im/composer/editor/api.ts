import type {
  MessageRecord,
  MessageRoot,
  MessageSender,
  QuoteDraft,
  WireItem,
} from '../../../shared/types';
import type { IntakeItem } from '../files/items';

declare global {
  interface Window {
    /** The editor of the open conversation; null when there is none. */
    _msgInputCom?: MessageEditorApi | null;
  }
}

export interface Mention {
  uid: string;
  name: string;
}

/** A run of text between pictures. */
export type TextItem = { key: 'txt'; val: string };

/** A picture: its `file` while it lies only here, else what the server calls it. */
export type PictureItem = {
  key: 'img';
  /** Pixels. */
  width?: string | number;
  height?: string | number;
  file?: File;
  mid?: string;
  md5?: string;
  /** Bytes. */
  size?: string | number;
  name?: string;
  ext?: string;
};

export type RichItem = TextItem | PictureItem;

/** The message that is being edited. */
export type ModifyInfo = {
  id: string;
  order?: string | number;
  r?: MessageRoot;
  u?: MessageSender;
  /** Given where the edit began with words that were still on their way to the server. */
  replaces?: readonly number[];
};

/** What the editor holds. A conversation's draft has the same form. */
export type RichValue = {
  /** All of it as text: pictures read as "[图片]", mentions end with U+2004. */
  txt: string;
  /** One entry for each mention, in their order; only groups have mentions. */
  at: Mention[];
  /** In their order; empty when there are only blanks. */
  msgs: RichItem[];
  quote: QuoteDraft | null;
  modifyInfo: ModifyInfo | null;
  /** What the user was writing when he began to edit a sent message. It comes back after that. */
  aside?: Written | null;
};

export type Written = Pick<RichValue, 'txt' | 'at' | 'msgs' | 'quote'>;

/** What can be put into the editor: its own form, or the body of a message. */
export interface RichInput {
  msgs?: readonly RichItem[];
  /** Whom the text may mention. A message's body names them with `n`. */
  at?: readonly { uid?: string; name?: string; n?: string }[];
  quote?: QuoteDraft | null;
  dt?: readonly WireItem[];
  /** The editor then edits this message. */
  modifyInfo?: ModifyInfo | null;
  /** Called when the editor has it, so that it needn't lie elsewhere any more. */
  onTaken?(): void;
}

export interface MentionRequest extends Mention {
  /** Chosen in the menu: the typed "@" and what follows it go. */
  byAtSelect?: boolean;
  /** One of several that are being chosen. */
  atMultiple?: boolean;
}

export interface RemovedMention extends Mention {
  /** It was taken off in the menu. */
  _isAtUnselected?: boolean;
}

/** What else than typing has changed the text. */
export type ChangeKind = 'insertAt' | 'removeAt';

interface Pasted {
  files?: readonly IntakeItem[] | null;
  html?: string;
  text?: string;
}

export type EditCommand = 'copy' | 'cut' | 'delete' | 'selectAll';

/** The mounted editor, for everybody who puts something into the message. */
export interface MessageEditorApi {
  /** The conversation that it writes in. */
  readonly sessionId: string;
  readonly richValue: RichValue;
  /** The user has typed within the last second: nothing heavy should run now. */
  readonly inputting: boolean;
  readonly state: {
    readonly quote: QuoteDraft | null;
    readonly modifyInfo: ModifyInfo | null;
    /** Until the draft is there, nothing can be put in. */
    readonly draftReading: boolean;
  };

  isEmpty(): boolean;
  focus(): void;
  hasFocus(): boolean;

  /** At the caret, like everything that is inserted. Names of emoji in square brackets become pictures. */
  insertText(text: string): boolean;
  /** False when it holds too many pictures, or nothing. */
  insertRichValue(value: RichInput): boolean;
  /** False when nothing usable is in it. */
  insertHTML(html: string, text?: string): boolean;
  insertEmoji(emoji: { tips: string; url: string }): void;
  insertImgs(pictures: readonly { file: File; width: number; height: number }[]): boolean;
  /** A picture that lies on the server. */
  insertPicEmoji(sticker: Omit<PictureItem, 'key' | 'file'>): boolean;
  insertNodes(nodes: readonly Node[], record?: boolean, kind?: ChangeKind): void;
  getImgsCount(): number;
  /** Whether so many more pictures fit in; says so where they don't. */
  verifyImgsCount(adding?: number): boolean;

  insertAt(request: MentionRequest, record?: boolean): void;
  /** The last mention of this person. */
  removeAt(request: { uid: string; _isAtUnselected?: boolean }): void;
  /** What is typed after "@", null when nothing of that kind is; with `multiple` the "@" may be missing. */
  getAtKeyword(multiple?: boolean): { keyword: string | null; txt: string };
  removeAtKeyWordByRange(multiple?: boolean): boolean;
  getCursorLeftObj(): { sel: Selection; node: Node; offset: number; txt: string } | null;
  /** Where the caret stands in the window. */
  getRangePosition(): DOMRect | null;

  setQuote(message: Pick<MessageRecord, 'serverId' | 'msg'>): void;
  clearQuote(after?: () => void): void;
  /** What stands in the editor is a new message from now on. */
  clearModifyInfo(): void;
  changeModifyInfo(info: ModifyInfo | null): void;
  /** What was laid aside for an edit comes back then. */
  empty(after?: () => void): void;

  undo(): void;
  redo(): void;
  unredo(step?: number): void;
  hasUndo(): boolean;
  hasRedo(): boolean;
  recordHistory(): void;
  clearHistory(): void;

  pasteByEvt(event: ClipboardEvent): void;
  pasteFilesOrHtmlOrText(pasted: Pasted): void;
  copy(): void;
  cut(): void;
  delete(): void;
  selectAll(): void;
  execCommand(name: EditCommand): void;
  hasSelection(): boolean;
}

/** What the send box hands its editor. */
export interface MessageEditorProps {
  /** One editor belongs to one conversation. */
  sessionId: string;
  maxImgCount: number;
  onChange?(kind?: ChangeKind): void;
  /** Every key, after the editor itself. */
  onKeyDown?(event: KeyboardEvent): void;
  onModifyInfoChange?(info: ModifyInfo | null): void;
  /** The last mention of this person is gone. */
  onRemoveAt?(mention: RemovedMention): void;
  /** Where pasted files go. */
  sendFiles?(files: readonly IntakeItem[]): void;
}
