import { pick, pickBy } from 'lodash-es';
import { action } from 'mobx';
import ondrel from 'ondrel';
import { Latest } from '../../../shared/answers/latest';
import { missing } from '../../../shared/answers/missing';
import { loginText, mainAction } from '../../../shared/page';
import { sessionFormat, userInfoFormat } from '../../../shared/records';
import type { SessionRecord } from '../../../shared/types';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { io } from '../io';
import type { States } from '../states';
import type { SessionFields, SessionRecords } from './records';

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
export function knownOf(entry: Rec, known: SessionRecord | undefined): SessionFields {
  const info = record(entry.info);
  if (!info.name) return pickBy(pick(known, SHOWN), isGiven);
  const isPerson = text(entry.conversation_type) === ondrel.CONVERSATION_TYPE_SINGLE;
  return isPerson && info.is_external_user === undefined ? pick(known, RELATION) : {};
}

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

  const take = action((entry: Rec): void => {
    const id = text(entry.conversation_id) ?? '';
    const told = pick(sessionFormat(entry, loginText('uid')), SHOWN);
    const known = knownOf(entry, session.sessionInfo.get(id));
    mergeSesInfo(id, { ...pickBy(told, isGiven), ...known });
  });

  const unknown = missing('peers', async (ids) => {
    const counts = answers.join();
    const entries = ids.flatMap((id) => {
      const type = session.sessionInfo.get(id)?.type;
      return type ? { conversation_id: id, conversation_type: type } : [];
    });
    const answer = await io().sessionList.GoGetPeers({ entries });
    if (!counts()) return [];
    const told = list(answer.entries).map(record);
    for (const entry of told) {
      keep(entry);
      take(entry);
    }
    const open = told.filter(({ isPeerUnknown }) => isPeerUnknown);
    return open.map(({ conversation_id }) => text(conversation_id) ?? '');
  });

  /** Notes whether an answer has told of an entry's peer. */
  function note({ conversation_id, isPeerUnknown }: Rec): void {
    const id = text(conversation_id) ?? '';
    if (isPeerUnknown) unknown.add(id);
    else unknown.drop(id);
  }

  return {
    note,

    /** Takes what an entry of the list tells of its peer. */
    learn(entry: Rec): void {
      note(entry);
      keep(entry);
    },
  };
}

export type SessionPeers = ReturnType<typeof sessionPeers>;
