/*
 * Turns raw answers into favourites that can be shown. Each message is decoded and summed up in
 * one line, and each favourite gets the name and picture of the conversation it came from. These
 * are taken from the stores where they are known, and asked for otherwise.
 */
import ondrel from 'ondrel';
import { base64Text } from 'relvo';
import { beginningOf, bodyOf, messageFormat } from '../../../shared/messages';
import { loginText, mainAction, mainState } from '../../../shared/page';
import { getAliasById } from '../../../shared/records';
import { list, record, text } from '../../../shared/values/read';
import type { GroupActions } from '../groups';
import { signed } from '../signed';
import type { States } from '../states';
import type { FavouriteMessage, FavouriteRecord } from './state';

const { CONVERSATION_TYPE_SINGLE: SINGLE, CONVERSATION_TYPE_GROUP: GROUP } = ondrel;

type Source = Pick<FavouriteRecord, 'avatar' | 'avatarUrl' | 'sesName' | 'name'>;

interface Face {
  title?: string;
  name?: string;
  avatar?: string;
  avatarUrl?: string;
}

/**
 * An empty `title` gives way to `name`. The user's alias replaces only `name`, so `sesName` still
 * holds the conversation's own one.
 */
function sourceOf(id: string, face: Face): Source {
  const { avatar, avatarUrl, title, name } = face;
  const sesName = title || name || '';
  return { avatar, avatarUrl, sesName, name: getAliasById(id) || sesName };
}

function readMessage(value: unknown): FavouriteMessage {
  const { sender_uid, msg_type, msg_time, msg_content } = record(value);
  const fromId = text(sender_uid) ?? '';
  // An unreadable message is still listed, as one of an unknown kind.
  const { msg: body } = signed({ fromId, msg: bodyOf(base64Text(text(msg_content) ?? '')) ?? {} });
  // The line is made as for a group, wherever the message came from: the conversation's type isn't
  // known here.
  const { text: line } = messageFormat({
    msg: body,
    sessionType: GROUP,
    userInfo: { uid: loginText('uid') },
    hideCard: true,
    showAlias: true,
  });
  return {
    sender_uid: fromId,
    msg_type: text(msg_type) ?? '',
    msg_time: text(msg_time) ?? '',
    msg_content: body,
    msgTxt: beginningOf(line),
  };
}

/** Makes favourites of what the server answers: with readable messages, and where they come from. */
export function favouriteReader(
  { session, group }: Pick<States, 'session' | 'group'>,
  groups: Pick<GroupActions, 'getGroupInfo'>,
) {
  // The first store that has an entry wins, even if its name is empty: conversations, then groups,
  // then users.
  function getSessionInfoSync(id: string): Source | undefined {
    const known: Face | undefined =
      session.sessionInfo.get(id) ??
      group.groupInfo.get(id) ??
      mainState()?.userInfo.userInfo.get(id);
    return known && sourceOf(id, known);
  }

  // For other types than these two nothing is asked, and the name is the alias or an empty text.
  async function getSessionInfoAsync(id: string, type: string): Promise<Source> {
    const ask = async (): Promise<Face | undefined> => {
      if (type === GROUP) return (await groups.getGroupInfo(id)).formatData;
      if (type !== SINGLE) return undefined;
      return (await mainAction()?.userInfo.getUserInfo([id]))?.formatData;
    };
    // A conversation that can't be found mustn't keep the other favourites from showing.
    return sourceOf(id, (await ask().catch(() => undefined)) ?? {});
  }

  // Gives a list of one or none, so that `completeDatas` can flatten the results and thereby drop
  // the favourites without messages. They are dropped before their conversation is looked up,
  // which spares a request. The others wait for the server only if the stores don't know the
  // conversation.
  async function complete(value: unknown): Promise<FavouriteRecord[]> {
    const { collect_id, object_id, object_type, tm_update, msgs } = record(value);
    const id = text(object_id) ?? '';
    const type = text(object_type) ?? '';
    const messages = list(msgs).map(readMessage);
    if (messages.length === 0) return [];
    return [
      {
        collect_id: text(collect_id) ?? '',
        object_id: id,
        object_type: type,
        tm_update: text(tm_update) ?? '',
        msgs: messages,
        ...(getSessionInfoSync(id) ?? (await getSessionInfoAsync(id, type))),
      },
    ];
  }

  return {
    getSessionInfoSync,
    getSessionInfoAsync,
    /** Those without messages are left out. */
    completeDatas: async (datas: readonly unknown[]): Promise<FavouriteRecord[]> =>
      (await Promise.all(datas.map(complete))).flat(),
  };
}
