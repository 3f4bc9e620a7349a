import { runInAction } from 'mobx';
import ondrel from 'ondrel';
import { getText } from '../../../shared/lang';
import { loginText, mainState } from '../../../shared/page';
import { guardState } from '../../../shared/state';
import { text } from '../../../shared/values/read';
import { store } from '../../store';
import { matchGroupMember } from '../match';
import { leads } from '../roles';

export interface MentionEntry {
  uid: string;
  name: string;
  avatar?: string;
}

/** What the menu's owner is told of a choice. */
export interface ChosenMention extends MentionEntry {
  /** The editor removes what was typed to find the member. */
  byAtSelect: true;
  _isAtUnselected?: true;
}

export interface MentionMenuOptions {
  sessionId: string;
  /** Absent for a group. */
  sessionType?: string;
  /** The menu chooses a sender, not somebody to mention: choosing nobody means everybody. */
  isChoseMember?: boolean;
  selectedUsers?: readonly { uid: string }[];
  onSelected?(entry: ChosenMention): void;
  onUnselected?(entry: ChosenMention): void;
  onMultipleChange?(isMultiple: boolean): void;
}

/** What was typed, and all that stands left of the caret. */
export type MentionQuery = string | null | undefined | { keyword: string | null; txt: string };

interface Candidate extends MentionEntry {
  account?: string;
}

export const EVERYBODY = '0';

const FIELDS = { visible: false, isLoading: false, multiple: false, selectedIndex: 0 };

/** The one character before the keyword. */
function markOf(query: MentionQuery): string | undefined {
  if (typeof query !== 'object' || typeof query?.keyword !== 'string') return undefined;
  const { keyword, txt } = query;
  return keyword === txt ? undefined : txt.charAt(txt.lastIndexOf(keyword) - 1);
}

function members({ sessionId }: MentionMenuOptions): Candidate[] {
  const known = store.state.group.groupMembers.get(sessionId);
  return (typeof known === 'object' ? known : []).map(({ uid, name, avatar, account }) => ({
    uid,
    name: text(name) ?? '',
    avatar,
    account: text(account),
  }));
}

function bothPeople({ sessionId }: MentionMenuOptions): Candidate[] {
  const [uid, name, avatar] = [loginText('uid'), loginText('name'), loginText('avatarId')];
  const me = { uid, name, avatar, account: loginText('account') };
  const peer = mainState()?.userInfo.userInfo.get(sessionId);
  if (!peer || sessionId === uid) return [me];
  const { name: peerName = '', account } = peer;
  return [me, { uid: sessionId, name: peerName, avatar: peer.avatar || peer.avatarId, account }];
}

/** Whether the user may mention everybody: some groups leave that to their owner and managers. */
function mayMentionAll({ sessionId, isChoseMember }: MentionMenuOptions): boolean {
  if (isChoseMember) return false;
  const { isAtAll, permissions } = store.action.group.getGroupData(sessionId) ?? {};
  return Number(isAtAll) !== 1 || leads(permissions);
}

const KEYS = ['Enter', 'Escape', 'ArrowUp', 'ArrowDown'];
/**
 * Keys for the menu. Before it gets one, it must hear what was typed last, or Enter would choose
 * from an older list.
 */
export const isMenuKey = (key: string): boolean => KEYS.includes(key);

/** The list of members that opens while a mention is typed. */
export class MentionMenu {
  visible = FIELDS.visible;
  isLoading = FIELDS.isLoading;
  multiple = FIELDS.multiple;
  selectedIndex = FIELDS.selectedIndex;
  viewUsers: readonly MentionEntry[] = [];
  readonly #options: () => MentionMenuOptions;
  #last: string | null | undefined;
  #isGone = false;

  constructor(options: () => MentionMenuOptions) {
    this.#options = options;
    guardState(this);
  }

  get isVisible(): boolean {
    return this.visible;
  }

  /**
   * Shows the members that match what was typed. No keyword hides the menu; an empty one shows
   * everybody.
   */
  async filterMenus(query?: MentionQuery): Promise<void> {
    const options = this.#options();
    const keyword = typeof query === 'object' ? query?.keyword : query;
    // A new "@" begins a new choice.
    if (!this.visible && this.multiple && markOf(query) === '@') this.setMultiple(false);
    const isNew = typeof keyword === 'string' && keyword !== this.#last;
    if (this.multiple && !options.isChoseMember && !isNew) return;
    this.#last = keyword;
    if (typeof keyword !== 'string') return this.#set({ visible: false });
    const isGroup = options.sessionType !== ondrel.CONVERSATION_TYPE_SINGLE;
    // Known members are shown at once: an Enter that follows the last letter means one of them.
    if (isGroup && members(options).length === 0) {
      this.#set({ visible: true, isLoading: true });
      await store.action.group.syncGroupMemberList(options.sessionId, true);
      // Meanwhile the menu may have been closed, or more may have been typed.
      if (this.#isGone || this.#last !== keyword) return;
    }
    this.#show(isGroup ? members(options) : bothPeople(options), keyword);
  }

  /** Shows the candidates. Without any the menu hides, and Enter sends the message again. */
  #show(candidates: readonly Candidate[], keyword: string): void {
    const all = getText('messagePage.footer.atAll', '所有人');
    const everybody = mayMentionAll(this.#options()) ? [{ uid: EVERYBODY, name: all }] : [];
    const found = candidates.filter((member) => !keyword || matchGroupMember(member, keyword));
    const viewUsers = [
      ...everybody,
      ...found.map(({ uid, name, avatar }) => ({ uid, name, avatar })),
    ];
    this.#set({ viewUsers, isLoading: false, visible: found.length > 0 });
    this.#set({ selectedIndex: Math.min(this.#first, viewUsers.length - 1) });
  }

  /**
   * The index of the first member: "everybody" is never preselected, so that a hasty Enter doesn't
   * mention all.
   */
  get #first(): number {
    return this.viewUsers[0]?.uid === EVERYBODY ? 1 : 0;
  }

  selectedIndexTo(index: number): void {
    const last = this.viewUsers.length - 1;
    const wrapped = index > last ? Math.min(this.#first, last) : index < 0 ? last : index;
    this.#set({ selectedIndex: wrapped });
  }

  /** Answers whether the key was for the menu. */
  cmdByKeyCode(keyCode: number): boolean {
    const command = this.visible ? this.#commands[keyCode] : undefined;
    command?.();
    return command !== undefined;
  }

  readonly #commands: Readonly<Record<number, () => void>> = {
    38: () => this.selectedIndexTo(this.selectedIndex - 1),
    40: () => this.selectedIndexTo(this.selectedIndex + 1),
    27: () => this.close(),
    13: () => this.onEnter(),
  };

  onEnter(): void {
    const entry = this.isLoading ? undefined : this.viewUsers[this.selectedIndex];
    if (!entry) return;
    const { selectedUsers = [], onSelected, onUnselected } = this.#options();
    const chosen: ChosenMention = { ...entry, byAtSelect: true };
    if (this.multiple && selectedUsers.some(({ uid }) => uid === entry.uid)) {
      onUnselected?.({ ...chosen, _isAtUnselected: true });
      return;
    }
    onSelected?.(chosen);
    if (!this.multiple) this.close();
  }

  setMultiple(multiple: boolean): void {
    if (multiple === this.multiple) return;
    this.#set({ multiple });
    this.#options().onMultipleChange?.(multiple);
  }

  readonly close = (): void => {
    if (!this.visible) return;
    this.#last = undefined;
    this.#set({ visible: false });
    if (!this.#options().isChoseMember) this.setMultiple(false);
  };

  /** The menu is gone: answers that arrive later change nothing. */
  leave(): void {
    this.#isGone = true;
  }

  #set(fields: Partial<typeof FIELDS & Pick<MentionMenu, 'viewUsers'>>): void {
    runInAction(() => Object.assign(this, fields));
  }
}
