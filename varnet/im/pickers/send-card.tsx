/*
 * Opens a picker that sends contact cards in one of two directions. With a sessionId, the chosen
 * people become cards that go into that conversation; without one, the card described by the
 * request goes to each chosen conversation. Both ways build card messages and pass them to
 * deliver, and the dialog closes afterwards.
 */
import type { SelectionEntry } from 'component-kit';
import ondrel from 'ondrel';
import { useState } from 'react';
import { getText } from '../../shared/lang';
import type { Outgoing } from '../../shared/messages';
import { mainAction } from '../../shared/page';
import { list, type Rec, record, text } from '../../shared/values/read';
import { type Delivery, deliver, targetOf } from './deliver';
import { type DialogProps, no, openPicker, PickerFrame, yes } from './frame';
import type { CardRequest } from './requests';
import { NO_ROOTS, recentNode } from './roots';
import { useTargetSearch } from './search';

const MOST = '9';

interface Card {
  uid: string;
  name: string;
  /** The person's picture. */
  mid: string;
  company_name: string;
}

const messageOf = (value: Card): Outgoing => ({ messageType: ondrel.MESSAGE_TYPE_CARD, value });

/** The card of somebody who was chosen. What the server doesn't tell of him is known from the choice. */
function cardOf({ key: uid, name, avatarId, path }: SelectionEntry, users: readonly Rec[]): Card {
  // Matched by uid and not by position, so the answer may be in another order or lack somebody.
  const user = users.find((one) => text(one.uid) === uid);
  // Once the server has told of the user, its company counts even when empty. The company from the
  // chosen path serves only those the server left out.
  const company = text(record(list(user?.corp_list)[0]).name);
  return {
    uid,
    name: text(user?.name) ?? name ?? '',
    mid: text(user?.avatar) ?? avatarId ?? '',
    company_name: user ? (company ?? '') : (path?.[0]?.companyName ?? ''),
  };
}

async function sendInto(
  request: CardRequest,
  chosen: readonly SelectionEntry[],
  delivery: Delivery,
): Promise<void> {
  const { sessionId, sessionName: title, sessionType: type } = request;
  const keys = chosen.map(({ key }) => key);
  // Without an answer the list is empty, and the cards are made from the choice alone.
  const answer = await mainAction()?.userInfo.getUserInfo(keys, undefined, 'single_ses');
  const users = answer?.users ?? [];
  const cards = chosen.map((entry) => cardOf(entry, users));
  // One target and many messages; sendToAll is the reverse, many targets and one message.
  await deliver([{ sessionId, type, title }], cards.map(messageOf), delivery);
}

function sendToAll(request: CardRequest, chosen: readonly SelectionEntry[]): void {
  const { uid = '', name = '', mid = '', companyName: company_name = '' } = request;
  // Not awaited and given no delivery object, so the dialog closes at once while the sending goes
  // on.
  void deliver(chosen.map(targetOf), [messageOf({ uid, name, mid, company_name })]);
}

/** People whose cards go into a conversation; a contact list isn't one of them. */
const PEOPLE = [
  { key: '0', selectDept: false },
  { key: '-1', selectDept: false },
  { key: '-2', props: { isCheckedShow: false } },
];

function SendCard({ layer, request }: DialogProps & { request: CardRequest }) {
  // An empty sessionId counts as none, and the dialog then offers conversations, not people.
  const isInto = Boolean(request.sessionId);
  const [loading, setLoading] = useState(false);
  const [disabled, setDisabled] = useState(true);
  const [treeBefore] = useState(() => recentNode(isInto ? 'single' : 'singleAndGroup'));
  const search = useTargetSearch(!isInto);
  // Kept in state so that all renders share one object: close marks it as over, and a deliver
  // still running holds the same object.
  const [delivery] = useState<Delivery>(() => ({ isSent: false, isOver: false }));
  const close = () => {
    delivery.isOver = true;
    layer.remove();
  };

  // Loading is set before the first wait, so the confirm button shows it while cards are gathered
  // and sent.
  const confirm = async (chosen: SelectionEntry[]) => {
    setLoading(true);
    if (isInto) await sendInto(request, chosen, delivery);
    else sendToAll(request, chosen);
    close();
  };

  const tooMany = getText('sendCard.max', '最多选择{max}个联系人', { text: MOST, max: MOST });
  return (
    <PickerFrame
      layer={layer}
      treeBefore={treeBefore}
      {...(isInto ? { init: PEOPLE } : { tree: NO_ROOTS })}
      name="SendCard"
      className="panel-create-sendCard"
      title={getText(isInto ? 'sendCard.title1' : 'sendCard.title', '选择发送名片')}
      max={MOST}
      onExceedMax={tooMany}
      zIndex="9000"
      bottomBtn={[yes({ loading, disabled }), no()]}
      onSearchChange={search}
      onSelectedChange={({ list }) => setDisabled(list.length === 0)}
      onClose={close}
      onYes={(chosen) => void confirm(chosen)}
    />
  );
}

export const sendCard = (request: CardRequest): void =>
  openPicker((layer) => <SendCard layer={layer} request={request} />);
