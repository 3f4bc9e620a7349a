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

/** A picture: with its `file` while it lies only on this device, else with the server's ids. */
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
  /**
   * The edited text that the user has confirmed, without files. Whatever stands behind it in the
   * editor is the next message.
   */
  sent?: Written;
};

/** What the editor holds. A conversation's draft has the same form. */
export type RichValue = {
  /** The whole text: pictures read as "[图片]", mentions end with U+2004. */
  txt: string;
  /** One entry for each mention, in their order; only groups have mentions. */
  at: Mention[];
  /** The parts of the text in their order; empty if it has only blanks. */
  msgs: RichItem[];
  quote: QuoteDraft | null;
  modifyInfo: ModifyInfo | null;
  /** What the user was writing when he began to edit a sent message. It comes back after the edit. */
  aside?: Written | null;
};

export type Written = Pick<RichValue, 'txt' | 'at' | 'msgs' | 'quote'>;

/** What can be put into the editor: its own form, or the body of a message. */
export interface RichInput {
  msgs?: readonly RichItem[];
  /** The people whom the text may mention. A message's body names them with `n`. */
  at?: readonly { uid?: string; name?: string; n?: string }[];
  quote?: QuoteDraft | null;
  dt?: readonly WireItem[];
  /** The message that the editor edits from now on. */
  modifyInfo?: ModifyInfo | null;
}

export interface MentionRequest extends Mention {
  /** Whether the person was chosen in the menu: the typed "@" and what follows it are then removed. */
  byAtSelect?: boolean;
  /** Whether several people are being chosen. */
  atMultiple?: boolean;
}

export interface RemovedMention extends Mention {
  /** Whether the user has unticked the person in the menu. */
  _isAtUnselected?: boolean;
}

/** What has changed the text, if it wasn't typing. */
export type ChangeKind = 'insertAt' | 'removeAt';

interface Pasted {
  files?: readonly IntakeItem[] | null;
  html?: string;
  text?: string;
}

export type EditCommand = 'copy' | 'cut' | 'delete' | 'selectAll';

/** The mounted editor, as the rest of the page uses it. */
export interface MessageEditorApi {
  /** The editor's conversation. */
  readonly sessionId: string;
  readonly richValue: RichValue;
  /** Whether the user has typed within the last second, so that nothing heavy should run now. */
  readonly inputting: boolean;
  readonly state: {
    readonly quote: QuoteDraft | null;
    readonly modifyInfo: ModifyInfo | null;
    /** Whether the draft is still being read: nothing can be inserted until then. */
    readonly draftReading: boolean;
  };

  isEmpty(): boolean;
  focus(): void;
  hasFocus(): boolean;

  /**
   * Inserts at the caret, like all functions that insert. Names of emoji in square brackets become
   * pictures.
   */
  insertText(text: string): boolean;
  /** Answers false if the value has too many pictures, or nothing in it. */
  insertRichValue(value: RichInput): boolean;
  /** Answers false if nothing in it is usable. */
  insertHTML(html: string, text?: string): boolean;
  insertEmoji(emoji: { tips: string; url: string }): void;
  insertImgs(pictures: readonly { file: File; width: number; height: number }[]): boolean;
  /** Inserts a picture that lies on the server. */
  insertPicEmoji(sticker: Omit<PictureItem, 'key' | 'file'>): boolean;
  insertNodes(nodes: readonly Node[], record?: boolean, kind?: ChangeKind): void;
  getImgsCount(): number;
  /** Whether `adding` more pictures fit in. If not, tells the user. */
  verifyImgsCount(adding?: number): boolean;

  insertAt(request: MentionRequest, record?: boolean): void;
  /** Removes the last mention of this person. */
  removeAt(request: { uid: string; _isAtUnselected?: boolean }): void;
  /**
   * What is typed after "@", or null if the caret isn't behind such a word. With `multiple` the "@"
   * may be missing.
   */
  getAtKeyword(multiple?: boolean): { keyword: string | null; txt: string };
  removeAtKeyWordByRange(multiple?: boolean): boolean;
  getCursorLeftObj(): { sel: Selection; node: Node; offset: number; txt: string } | null;
  /** The caret's place in the window. */
  getRangePosition(): DOMRect | null;

  setQuote(message: Pick<MessageRecord, 'serverId' | 'msg'>): void;
  clearQuote(after?: () => void): void;
  /** Ends the edit: the editor's content is a new message from now on. */
  clearModifyInfo(): void;
  changeModifyInfo(info: ModifyInfo | null): void;
  empty(after?: () => void): void;
  /** Marks the edit as confirmed: what is typed from now on is the next message. */
  confirmEdit(): void;
  /** Removes what stood behind a confirmed edit, after it was sent by itself. */
  takeNext(): void;
  /** Removes what was sent. What was typed behind it since then stays. */
  takeAway(sent: RichValue): void;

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
  /** Called for every key, after the editor itself has handled it. */
  onKeyDown?(event: KeyboardEvent): void;
  onModifyInfoChange?(info: ModifyInfo | null): void;
  /** Called when the last mention of this person has gone. */
  onRemoveAt?(mention: RemovedMention): void;
  /** Called with pasted files. */
  sendFiles?(files: readonly IntakeItem[]): void;
}
