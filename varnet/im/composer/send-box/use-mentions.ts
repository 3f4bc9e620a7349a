import { useStable } from 'component-kit/use-stable';
import { debounce } from 'lodash-es';
import { useEffect, useRef, useState } from 'react';
import type { MentionMenu } from '../../members/mention-menu';
import type { ChangeKind, Mention, MentionRequest, RemovedMention } from '../editor';

/** A menu that follows each letter would only flicker. */
const FOLLOWS_AFTER = 200;

/** Keeps the menu of the members and the mentions in the text in step. */
export function useMentions() {
  const menu = useRef<MentionMenu>(null);
  const [isMultiple, setMultiple] = useState(false);
  const [selectedUsers, setSelected] = useState<readonly Mention[]>([]);
  // Several may go before the next drawing.
  const selected = useRef(selectedUsers);
  const select = (users: readonly Mention[]): void => {
    selected.current = users;
    setSelected(users);
  };
  const without = (uid: string) => selected.current.filter((user) => user.uid !== uid);

  const follow = useStable((kind?: ChangeKind) => {
    const editor = window._msgInputCom;
    if (!editor || (isMultiple && kind)) return;
    if (editor.isEmpty()) menu.current?.close();
    else void menu.current?.filterMenus(editor.getAtKeyword(isMultiple));
  });
  const [followSoon] = useState(() => debounce(follow, FOLLOWS_AFTER));
  useEffect(() => () => followSoon.cancel(), [followSoon]);

  return {
    menu,
    selectedUsers,
    onChange: followSoon,
    /** What was typed a moment ago counts too. */
    followNow: () => followSoon.flush(),
    onSelected: (member: MentionRequest) => {
      window._msgInputCom?.insertAt({ ...member, atMultiple: isMultiple });
      select([...selected.current, member]);
    },
    onUnselected: (member: RemovedMention) => {
      window._msgInputCom?.removeAt(member);
      select(without(member.uid));
    },
    /** Somebody has been deleted from the text. */
    onRemoveAt: ({ uid, _isAtUnselected }: RemovedMention) => {
      const left = without(uid);
      select(left);
      if (!_isAtUnselected && left.length === 0) menu.current?.close();
    },
    onMultipleChange: (multiple: boolean) => {
      setMultiple(multiple);
      select([]);
    },
  };
}
