/*
 * Turns a search result of any kind into the texts of its row. `linesOf` settles title, time and
 * summary, hands files over to `linesOfFile`, and leaves note and tag to their helpers. The
 * helpers pass plain text around; `mark` encodes it before the keywords are highlighted, so `html`
 * is built from encoded text while `plain` keeps the characters as they came. The functions for a
 * peer's id, type and name work from the entry alone, so that a heading can use them without a
 * row.
 */
import ondrel from 'ondrel';
import { getText } from '../../shared/lang';
import { bracketed, withColon } from '../../shared/lang/punctuation';
import { encodeHTML, getHighKws, highlightMsgHtmlKeyword } from '../../shared/messages/html';
import { loginText } from '../../shared/page';
import { getAliasById, nameOf as personName } from '../../shared/records';
import { dateFormat, fileSizeFromat } from '../../shared/shared-utils';
import { beginningOf } from '../../shared/values/beginning';
import { list, text } from '../../shared/values/read';
import type { BucketName, SearchEntry, TabName } from '../store/search';

/** What a row says: `html` has the keywords marked, `plain` is for the tooltip. */
export interface Line {
  plain: string;
  html: string;
}

export interface ItemLines {
  title: Line;
  /** Of the title. */
  tip: string;
  count?: string;
  note?: Line;
  summary?: Line;
  size?: string;
  time?: string;
  tag?: { label: string; warns: boolean };
}

interface Shown {
  data: SearchEntry;
  stateKey: BucketName;
  currTabKey: TabName;
  keyword: string;
}

/**
 * The kinds whose rows show a time.
 */
const TIMED: readonly BucketName[] = ['searchAppMsg', 'searchMsg', 'searchMsgDetail', 'v1FileMsgs'];

/**
 * The order matters: a message in a group has both `gid` and `from_uid`, and has to stand for the
 * group and not for its sender.
 */
export const peerId = ({ gid, uid, app_id, from_uid }: SearchEntry): string | undefined =>
  gid ?? uid ?? app_id ?? from_uid;

/** "1" a person, "2" a group, "3" an app, as avatars know them. */
export function peerType({ gid, app_id }: SearchEntry): string {
  if (gid) return ondrel.CONVERSATION_TYPE_GROUP;
  return app_id ? ondrel.CONVERSATION_TYPE_APP : ondrel.CONVERSATION_TYPE_SINGLE;
}

/**
 * Without a value there is no label either, so that callers can drop or skip the empty line.
 */
const labelled = (label: string, value: string): string => (value ? label + value : '');

/** The name, behind the one that the user gave. */
export function nameOf(entry: SearchEntry): { name: string; alias: string; tip: string } {
  const { name: own = '' } = entry;
  // With `true` the answer is a record with alias and description; without it, as for the members
  // below, it is used as the bare alias. The name '李四' with the alias '老李' gives '老李（李四）'.
  const { alias } = getAliasById(peerId(entry), true);
  const lines = [
    labelled(getText('globalSearch.nameTip', '名称：'), own),
    labelled(getText('globalSearch.remarkTip', '备注：'), alias),
  ];
  return {
    name: alias ? alias + bracketed(own) : own,
    alias,
    tip: lines.filter(Boolean).join('\n'),
  };
}

/** The first text that the server found the keyword in, without its marks. */
const hit = ({ highlight }: SearchEntry, field: string): string =>
  (text(list(highlight[field])[0]) ?? '').replace(/<\/?hi>/g, '');

/** Found by the name of a member, or shown under a name of the user's own. */
function summaryOfGroup(entry: SearchEntry, alias: string): string {
  const member = hit(entry, 'member.name');
  // The group's own name is given only when an alias has taken its place in the title; otherwise
  // it would stand there twice.
  if (!member)
    return labelled(getText('globalSearch.groupName', '群名称：'), (alias && entry.name) || '');
  const known = getAliasById(hit(entry, 'member.uid'));
  return getText('globalSearch.contains', '包含：') + (known ? known + bracketed(member) : member);
}

function summaryOfMessages({ list: messages }: SearchEntry, tab: TabName): string {
  // Only the first message is quoted. A conversation without messages gives an empty text, which
  // lets `linesOf` try its other sources.
  const { sender_name, from_name, from_uid, content = '' } = messages?.[0] ?? {};
  const sender = personName(from_uid, sender_name ?? from_name);
  return tab === 'all' && sender ? withColon(sender) + content : content;
}

/**
 * The first match wins: a robot is tagged as such in every bucket, and a group of another
 * organisation is "外部" even if it is public.
 */
function tagOf(entry: SearchEntry, stateKey: BucketName): ItemLines['tag'] {
  const quiet = (label: string) => ({ label, warns: false });
  if (entry.isBot) return quiet(getText('tag.robot', '数字人'));
  if (stateKey === 'searchGroup') {
    const own = loginText('cid');
    // While the user's own organisation is unknown, no group is called an outside one.
    if (own && entry.cid !== own) return { label: getText('tag.outside', '外部'), warns: true };
    if (entry.type === ondrel.GROUP_TYPE_DEPT) return quiet(getText('tag.dept', '部门'));
    if (entry.public) return quiet(getText('tag.public', '公开'));
    if (entry.type === ondrel.GROUP_TYPE_NORMAL) return quiet(getText('tag.inside', '内部'));
  }
  // The field comes in two spellings; the second counts only where the first is missing.
  const isContact = (entry.isOutter ?? entry.is_outter) === '1';
  return isContact ? { label: getText('tag.friends', '联系人'), warns: true } : undefined;
}

/**
 * Has to equal the opening tag that `highlightMsgHtmlKeyword` writes, or `fromMark` finds nothing
 * and shortens nothing.
 */
const MARK = '<span class="hightlight">';

/** Starts where the keyword is, so that it is seen however long the text. */
function fromMark({ plain, html }: Line): Line {
  // -1 means no mark and 0 a mark at the very start; both leave the text as it is. With five
  // characters before the mark, `at` is 5 and "…" replaces them. Cutting at the tag can't split an
  // encoded character.
  const at = html.indexOf(MARK);
  return { plain, html: at > 0 ? `…${html.slice(at)}` : html };
}

/** What the user wrote about a person, or the person's work, when the keyword was found there. */
function noteOf(entry: SearchEntry, mark: (plain: string) => Line): Line | undefined {
  const found = hit(entry, 'description.en');
  const { description } = getAliasById(entry.uid, true);
  // The server's hit is shown only while the description known here still contains it; otherwise
  // that description is shown instead. If it is empty, the work below gets its chance.
  const shown = found && (description.includes(found) ? found : description);
  const labelledLine = (label: string, { plain, html }: Line): Line => ({
    plain: label + plain,
    html: encodeHTML(label) + html,
  });
  if (shown) {
    return labelledLine(getText('globalSearch.description', '描述：'), fromMark(mark(shown)));
  }
  const { worktag, worktag_display_zh: label = '' } = entry;
  // Having a work tag isn't enough; the keyword must have been found in it.
  if (!worktag || !hit(entry, 'worktag.en')) return undefined;
  return labelledLine(label && withColon(label), mark(worktag));
}

function linesOfFile(
  { data, time }: { data: SearchEntry; time?: string },
  from: string,
  mark: (plain: string) => Line,
): ItemLines {
  const content = beginningOf(data.content);
  const tip = [
    getText('globalSearch.fileTip', '文件名：') + content,
    getText('globalSearch.senderTip', '发送人：') + from,
  ];
  return {
    title: mark(content),
    tip: tip.join('\n'),
    time,
    summary: mark(from),
    size: fileSizeFromat(data.fileSize),
  };
}

/** The words of a row, for every kind of result. */
export function linesOf({ data, stateKey, currTabKey, keyword }: Shown): ItemLines {
  const keywords = getHighKws(data, keyword);
  // Encoding has to come first: the other way round, the spans of the highlighting would be
  // encoded too.
  const mark = (plain: string): Line => ({
    plain,
    html: highlightMsgHtmlKeyword(encodeHTML(plain), keywords),
  });
  const isFile = stateKey === 'v1FileMsgs';
  const { name, alias, tip } = nameOf(data);
  const { from_name, member_count } = data;

  // A conversation may have no time of its own and then takes that of its first message.
  const sent = TIMED.includes(stateKey) ? (data.send_time ?? data.list?.[0]?.send_time) : undefined;
  // The server counts in seconds and `dateFormat` gets milliseconds: 1700000000 becomes
  // 1700000000000.
  const time = sent && dateFormat(Number(sent) * 1000, isFile ? 2 : 3);
  // A group's title is the alias alone, since its own name can follow in the summary; for the
  // other kinds `name` already holds both.
  const own = stateKey === 'searchGroup' ? alias || data.name || '' : name;
  // Where the sender is named and isn't the peer itself, he becomes the title. For a file this is
  // the sender's line, as its title is the file's name.
  const title = from_name && from_name !== data.name ? personName(data.from_uid, from_name) : own;
  if (isFile) return linesOfFile({ data, time }, title, mark);

  // Functions, so that only the summary of the row's own kind is worked out. A kind that isn't
  // listed, or an empty result, falls back to the content and then to `corp_name`.
  const summaries: Partial<Record<BucketName, () => string | undefined>> = {
    searchUser: () => data.depts[0],
    searchGroup: () => summaryOfGroup(data, alias),
    searchMsg: () => summaryOfMessages(data, currTabKey),
  };
  const summary = beginningOf(summaries[stateKey]?.() || data.content || data.corp_name);
  return {
    title: mark(title),
    tip,
    time,
    count: member_count,
    note: stateKey === 'searchUser' ? noteOf(data, mark) : undefined,
    summary: summary ? mark(summary) : undefined,
    tag: tagOf(data, stateKey),
  };
}
