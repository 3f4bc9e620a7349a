/*
 * Tells in one centred line what happened in the conversation. TipsMessage picks the teller by the
 * tip's event and adds a button for two of them: AddFriend opens the other person's page, and
 * EditAgain sends the old body over the bus to be written again. That body is either an edit kept
 * in the store or the recalled message, which is offered for a limited time.
 */
import { observer } from 'mobx-react';
import { useEffect, useState } from 'react';
import { getText } from '../../../shared/lang';
import {
  bodyOf,
  type EditableBody,
  editableBody,
  kindOf,
  kinds,
  strangersIn,
  type TipItem,
  tipsEvents,
} from '../../../shared/messages';
import { bus, loginText } from '../../../shared/page';
import { main } from '../../../shared/page/event-names';
import { getCurrTs } from '../../../shared/shared-utils';
import { number, text } from '../../../shared/values/read';
import { store } from '../../store';
import { useWhoIs } from '../../store/use-who-is';
import { MessageItemFrame } from '../frame';
import type { BubbleProps } from '../item';

interface TipProps {
  message: BubbleProps;
  tip: TipItem;
}

const OFFERED_SECONDS = 300;

/** Lets the user add somebody who is no contact of his. */
function AddFriend({ message: { sessionData } }: TipProps) {
  if (!sessionData) return null;
  const open = () => bus()?.emit(main.personalInfo, { uid: sessionData.id, isAdd: true });
  return (
    <>
      {', '}
      <button type="button" className="panel-link-default" onClick={open}>
        {getText('messagePage.body.addFriends', '添加TA为联系人')}
      </button>
    </>
  );
}

/**
 * Gives undefined if notify holds no readable body or if the message's kind doesn't offer
 * "reedit", and then no button is drawn for it.
 */
function recalledBody(notify?: string): EditableBody | undefined {
  const body = bodyOf(notify);
  const isEditable = body && kindOf(text(body.r?.type)).offers.includes('reedit');
  return isEditable ? editableBody(body) : undefined;
}

/**
 * Recalled 120 seconds ago leaves 300 - 120 = 180. After 400 seconds it is -100, which callers
 * treat like 0. The message's own time serves if the tip has no recall time.
 */
function secondsLeft({ message, tip }: TipProps): number {
  const { data, isSelf, isCollection } = message;
  const isOwn = isSelf && !isCollection && tip.sender?.uid === loginText('uid');
  const recalled = number(tip.recallTime) || number(data.time);
  return isOwn ? OFFERED_SECONDS - (getCurrTs() - recalled) : 0;
}

/**
 * For some minutes the user gets back what he has recalled, to write it again. What he has made of the message last, and
 * the server hasn't taken, is there until he does.
 */
const EditAgain = observer(function EditAgain(props: TipProps) {
  const { serverId = '' } = props.message.data;
  const last = store.state.message.edits.get(serverId);
  // The time left is worked out when the component mounts. Later renders don't start it anew.
  const [recalled, setRecalled] = useState(() =>
    secondsLeft(props) > 0 ? recalledBody(props.tip.notify) : undefined,
  );
  const [seconds] = useState(() => secondsLeft(props));
  // With 180 seconds left the timer runs for 180,000 ms and then takes the recalled body away. It
  // is cleared when the component goes.
  useEffect(() => {
    if (seconds <= 0) return;
    const timer = setTimeout(() => setRecalled(undefined), seconds * 1000);
    return () => clearTimeout(timer);
  }, [seconds]);
  // A kept edit goes before the recalled body and has no time limit.
  const body = last ? editableBody(last.msg) : recalled;
  if (!body) return null;
  // Without a kept edit nothing changes, and the offer stays until its time is up. With one, the
  // recalled body must go too, or the button would fall back to it once the edit is dropped.
  const onTaken = () => {
    if (!last) return;
    setRecalled(undefined);
    store.action.message.dropEdit(serverId);
  };
  return (
    <>
      {', '}
      <button
        type="button"
        className="panel-link-default"
        onClick={() => bus()?.emit('msgReedit', { ...body, onTaken })}
      >
        {getText('messagePage.body.reCallEdit', '重新编辑')}
      </button>
    </>
  );
});

/** What happened in the conversation, in one line, with the people as the user calls them now. */
export const TipsMessage = observer(function TipsMessage(props: BubbleProps) {
  // The user's uid is set last, so it replaces one that the tip may carry.
  const tip: TipItem = { ...kinds.tip.read(props.data.msg), uid: loginText('uid') };
  useWhoIs(strangersIn(tip));
  // An event that is missing or has no teller of its own falls back to the one for unknown events.
  const tell = tipsEvents[tip.event ?? ''] ?? tipsEvents._unkonwn;
  return (
    <MessageItemFrame {...props} centerTips>
      <div className="msg-tips">
        {tell?.(tip)}
        {tip.event === 'notFriend' && <AddFriend message={props} tip={tip} />}
        {tip.event === 'recallMsg' && <EditAgain message={props} tip={tip} />}
      </div>
    </MessageItemFrame>
  );
});
