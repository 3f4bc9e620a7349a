/*
 * Shows the name of a conversation, followed by the member count of a group and a tag. The texts
 * come from namesOf and the action from openerOf, and the name is a button only if there is an
 * action.
 */
import { observer } from 'mobx-react';
import ondrel from 'ondrel';
import { bus } from '../../../shared/page';
import { main } from '../../../shared/page/event-names';
import type { SessionRecord } from '../../../shared/types';
import { NAME_ID } from '../../composer/editor';
import { Tag } from '../../session-list/item/tag';
import { store } from '../../store';
import { namesOf } from './names';

/** A person has a card, a group its settings. */
function openerOf({ id, type }: SessionRecord): (() => void) | undefined {
  if (type === ondrel.CONVERSATION_TYPE_GROUP) {
    return () => store.action.session.setSettingSwitch(true);
  }
  const hasCard = type === ondrel.CONVERSATION_TYPE_SINGLE;
  // An app has nothing to open, so undefined makes its name plain text.
  return hasCard ? () => bus()?.emit(main.personalInfo, { uid: id }) : undefined;
}

export const Name = observer(function Name({ session }: { session: SessionRecord }) {
  const { shown, hint, count } = namesOf(session);
  const open = openerOf(session);
  // Needed only for the tag: the group's cid steps in when the session's host_cid is missing or
  // empty.
  const group = store.state.group.groupInfo.get(session.id);
  return (
    <>
      {open ? (
        <button id={NAME_ID} type="button" className="one-line" title={hint} onClick={open}>
          {shown}
        </button>
      ) : (
        <span id={NAME_ID} className="one-line" title={hint}>
          {shown}
        </span>
      )}
      {count && <small>({count})</small>}
      <Tag row={{ ...session, host_cid: session.host_cid || group?.cid }} />
    </>
  );
});
