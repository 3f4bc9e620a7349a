/*
 * Builds the content of the message menu from what was pressed. `entriesOf` turns the request into
 * a Subject, then chooses between the menu of a person, the menu of a quote and the ordinary
 * groups. For the ordinary groups `itemsOf` filters the entries and turns them into items, whose
 * clicks check once more that the message is still there.
 */
import { getText } from '../../../shared/lang';
import { requestTip } from '../../../shared/widgets/request-tip';
import { store } from '../../store';
import { changing } from './entries/changing';
import { files } from './entries/files';
import { keeping } from './entries/keeping';
import { sharing } from './entries/sharing';
import { personEntries, quotedEntries } from './special';
import { type Entry, type MenuItem, type Opened, type Subject, subjectOf } from './subject';

/**
 * The order here, and within each list, is the order on the screen.
 */
export const msgMenuGroups: readonly (readonly Entry[])[] = [sharing, files, keeping, changing];

/** The entries offered in the window of old messages. */
const IN_RECORDS: readonly string[] = [
  'copy',
  'save',
  'openfinder',
  'openfile',
  'forward',
  'addFavoriteEmoji',
  'goSesMsg',
];

/** What the menu is about may have gone while it was open. */
const isThere = ({ data, session }: Subject): boolean =>
  store.state.session.sessionInfo.has(session.id) &&
  (Boolean(data.isChatRecord) || store.state.message.messageInfo.has(data.serverId ?? ''));

function tellGone(): void {
  console.warn('消息操作失败！');
  const errMsg = getText('messageMenu.gone', '数据错误，无法执行该操作！');
  requestTip.show({ errMsg, errStatus: 'error' });
}

/**
 * Returns a list so that an entry can yield none, one or several items. Entries with `items` bring
 * their own titles and clicks, and so go without the `isThere` check below.
 */
function itemsOf(entry: Entry, subject: Subject): MenuItem[] {
  const { key, isOffered, title, run, items } = entry;
  if (subject.data.isChatRecord && !IN_RECORDS.includes(key)) return [];
  if (!isOffered(subject)) return [];
  if (items) return items(subject);
  return [
    {
      key,
      title: title?.(subject) ?? getText(`messagePageNav.${key}`, key),
      // `isThere` runs at the click and not when the menu is built, since the message may vanish
      // in between.
      onClick: () => (isThere(subject) ? void run?.(subject) : tellGone()),
    },
  ];
}

/** What a message offers where it was pressed. Groups without an entry are left out. */
export function entriesOf(opened: Opened): MenuItem[][] {
  const { pressed } = opened;
  const subject = subjectOf(opened);
  const { isGroup, isOwn } = subject;
  // One's own picture, and any picture where two talk, fall through to the ordinary menu.
  if (isGroup && !isOwn && pressed?.closest('.ulogo-wrap')) return [personEntries(subject)];
  // `closest` also finds the quote when something inside it was pressed. This menu replaces the
  // ordinary one.
  const quoted = pressed?.closest<HTMLElement>('[data-rf-org-msg-id]')?.dataset.rfOrgMsgId;
  if (quoted) return [quotedEntries(subject, quoted)];
  const groups = msgMenuGroups.map((group) => group.flatMap((entry) => itemsOf(entry, subject)));
  return groups.filter((group) => group.length > 0);
}
