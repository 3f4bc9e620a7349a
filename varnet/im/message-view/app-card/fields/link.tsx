/*
 * Draws a link of a card, which opens a page in a new tab or, without a `url`, presses the card's
 * button through `linkSend`. The sender's details are fetched ahead, when the field appears, and
 * the query is put together at the click from them, the message and the logged-in user.
 */
import { useEffect, useRef } from 'react';
import { messageFormat } from '../../../../shared/messages';
import { loginText, mainAction } from '../../../../shared/page';
import { addUrlQuery } from '../../../../shared/values/address';
import { list, type Rec, record, text } from '../../../../shared/values/read';
import { openable } from '../../../store/links';
import { type FieldProps, FieldRow, TwoLines } from './field';

/**
 * Any other alignment adds no class.
 */
const PLACES: Readonly<Record<string, string>> = { 1: 'is-centred', 2: 'is-right' };

/** The parameters that tell the opened page which card and which user it was opened from. */
function appCardLinkParams({ data, sessionData }: FieldProps['message'], sender: Rec): Rec {
  const { msg, serverId } = data;
  const [sendName, senderUid] = [text(sender.name), msg.u?.uid];
  const { text: message_text } = messageFormat({
    msg,
    sessionType: sessionData?.type,
    showAlias: true,
    userInfo: { sendName, uid: loginText('uid') },
  });
  // What isn't known goes as an empty text. The click time is in whole seconds, rounded: 1,600 ms
  // would become 2.
  return {
    sender_name: sendName ?? '',
    sender_account: text(sender.account) ?? '',
    sender_uid: senderUid ?? '',
    self_name: loginText('name'),
    self_account: loginText('account'),
    self_uid: loginText('uid'),
    conversation_id: sessionData?.id ?? '',
    conversation_type: sessionData?.type ?? '',
    click_time: Math.round(Date.now() / 1000),
    message_id: serverId ?? '',
    message_text,
  };
}

/** Leads to a page, or presses itself like a button. */
export function AppCardLink(props: FieldProps) {
  const { aside, main, message, linkSend } = props;
  const { url, name, alignment } = main.input;
  const uid = message.data.msg.u?.uid;
  // A ref is enough, since the sender is read only at a click and its arrival needs no new
  // drawing. A click before that still opens the page, with an empty sender name and account.
  const sender = useRef<Rec>({});
  useEffect(() => {
    if (!uid) return;
    void mainAction()
      ?.userInfo.getUserInfo([uid])
      .then(({ users }) => {
        sender.current = record(list(users)[0]);
      });
  }, [uid]);

  function open(): void {
    const address = openable(url);
    const query = appCardLinkParams(message, sender.current);
    // The raw `url` is tested here, not the result of `openable`: a link whose address can't be
    // opened does nothing, instead of being taken for a button.
    if (!text(url)) linkSend(main.main);
    else if (address) window.open(addUrlQuery(query, address), '_blank', 'noopener');
  }
  return (
    <FieldRow {...props} isColumn={!aside} hasLine={false} isRequired={false}>
      <div className={`card-value ${PLACES[text(alignment) ?? ''] ?? ''}`}>
        <button type="button" className="panel-link-default" onClick={open}>
          <TwoLines>{text(name) || text(url)}</TwoLines>
        </button>
      </div>
    </FieldRow>
  );
}
