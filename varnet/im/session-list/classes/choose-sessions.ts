/*
 * Opens the picker with the members of a class that the store knows, and puts the answer together
 * with those it doesn't know. The result goes to `onSetSids` if the caller gave one, for a draft,
 * and otherwise straight to the stored classes.
 */
import { getText } from '../../../shared/lang';
import type { SessionRecord } from '../../../shared/types';
import { list, record, text } from '../../../shared/values/read';
import { chooseAny } from '../../pickers';
import { store } from '../../store';
import { type ClassDraft, classActions } from './classes';

/**
 * By the type of the session; `itemOf` takes any other type for a user.
 */
const KINDS: Readonly<Record<string, string>> = { 1: 'user', 2: 'group', 3: 'app' };

const itemOf = (session: SessionRecord) => ({
  ...session,
  key: session.id,
  name: session.title || session.id,
  avatar: session.avatarUrl,
  avatarId: session.avatar,
  path: [{ itemType: KINDS[session.type] ?? 'user' }],
});

/**
 * Lets the user choose the conversations of a class. Those that aren't in the list here can't be shown,
 * and stay members.
 */
export async function chooseConvClassSessions(
  { id, conversations = [] }: Pick<ClassDraft, 'id' | 'conversations'>,
  onSetSids?: (id: string, conversations: string[]) => void,
): Promise<void> {
  const { sessionInfo } = store.state.session;
  const known = conversations.flatMap((one) => sessionInfo.get(one) ?? []);
  const elsewhere = conversations.filter((one) => !sessionInfo.has(one));
  // Settled by the first callback; until it comes, the class stays untouched.
  const answer = await new Promise<Record<string, unknown>>((onCallback) =>
    chooseAny({
      title: getText('convClass.chooseSessions', '管理会话'),
      searchShow: true,
      multiple: true,
      min: 0,
      expandType: '1',
      type: 'conversation',
      corpNodeConf: false,
      deptNodeConf: false,
      exteNodeConf: false,
      groupNodeConf: false,
      lastConvConf: { type: 'any', extDisable: false, isCheckedShow: false },
      selectedUsers: known.map(itemOf),
      onCallback,
    }),
  );
  // An empty list isn't a cancel: it takes out each member that was shown.
  if (answer.buttonType === 'cancel' || !Array.isArray(answer.conversations)) return;
  const chosen = list(answer.conversations).flatMap((one) => text(record(one).chatId) ?? []);
  // A Set keeps the first of two equal ids and the order: 8, 9 and the chosen 3, 9 give 8, 9, 3.
  const members = [...new Set([...elsewhere, ...chosen])];
  if (onSetSids) onSetSids(id, members);
  else await classActions()?.updateConvCls(id, { conversations: members });
}
