import { pick, pickBy } from 'lodash-es';
import { action } from 'mobx';
import ondrel from 'ondrel';
import { Latest } from '../../../shared/answers/latest';
import { overdue } from '../../../shared/answers/overdue';
import { loginText, mainAction } from '../../../shared/page';
import { sessionFormat, userInfoFormat } from '../../../shared/records';
import type { SessionRecord } from '../../../shared/types';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { io } from '../io';
import type { States } from '../states';
import type { SessionFields, SessionRecords } from './records';

const KEY = 'peers';
const SCENE = 'sessionList_ferrow';

const RELATION = ['isExternalUser', 'isOneCompany', 'host_cid'] as const;
/** What a conversation shows of the person, group or app that it is with. */
const SHOWN = [
  ...RELATION,
  'title',
  'avatar',
  'avatarUrl',
  'account',
  'label',
  'isIdleUser',
  'groupType',
  'isPublicGroup',
] as const;

const isGiven = (value: unknown): boolean => value !== undefined && value !== '';

/** What is known here of a peer, in place of all that an answer hasn't told of him. */
export const knownOf = (
  { isPeerUnknown, info }: Rec,
  known: SessionRecord | undefined,
): SessionFields => (isPeerUnknown ? pick(known, record(info).name ? RELATION : SHOWN) : {});

/**
 * The names and pictures that come with the list needn't be asked for again. What it doesn't tell of a
 * person, such as the phone, stays as it is known.
 */
function keep(entry: Rec): void {
  const id = text(entry.conversation_id);
  const info = record(entry.info);
  const [avatar, url] = [text(info.avatar), text(info.avatar_url)];
  if (!id || !avatar || !url) return;
  mainAction()?.userInfo.setAvatar({ key: avatar, data: { id, url } });
  if (text(entry.conversation_type) !== ondrel.CONVERSATION_TYPE_SINGLE) return;
  const { hideFlag: _, ...user } = userInfoFormat(info);
  mainAction()?.userInfo.update({ key: id, data: pickBy(user, isGiven) });
}

/** The people, groups and apps that conversations are with. Those that the server hasn't told of are asked for again. */
export function sessionPeers(
  { session }: Pick<States, 'session'>,
  { mergeSesInfo }: SessionRecords,
) {
  const answers = new Latest(() => loginText('uid'));
  const unknown = new Map<string, Rec>();
  const isListed = (entry: Rec) => session.sessionInfo.has(text(entry.conversation_id) ?? '');

  /** Notes whether an answer has told of an entry's peer. */
  function note(entry: Rec): void {
    const id = text(entry.conversation_id) ?? '';
    if (entry.isPeerUnknown) unknown.set(id, entry);
    else unknown.delete(id);
    if (unknown.size > 0) overdue.add(KEY, askAgain);
    else overdue.drop(KEY);
  }

  function learn(entry: Rec): void {
    note(entry);
    keep(entry);
  }

  const take = action((entry: Rec): void => {
    const id = text(entry.conversation_id) ?? '';
    const told = pick(sessionFormat(entry, loginText('uid')), SHOWN);
    const known = knownOf(entry, session.sessionInfo.get(id));
    mergeSesInfo(id, { ...pickBy(told, isGiven), ...known });
  });

  async function askAgain(): Promise<boolean> {
    const counts = answers.join();
    const entries = [...unknown.values()].filter(isListed);
    const answer = await io().sessionList.GoGetPeers({ entries, sceneName: SCENE });
    if (!counts()) return true;
    const told = list(answer.entries).map(record);
    for (const entry of told) {
      learn(entry);
      take(entry);
    }
    return !told.some(({ isPeerUnknown }) => isPeerUnknown);
  }

  return {
    note,
    learn,
    forget(): void {
      answers.stop();
      unknown.clear();
    },
  };
}

export type SessionPeers = ReturnType<typeof sessionPeers>;
