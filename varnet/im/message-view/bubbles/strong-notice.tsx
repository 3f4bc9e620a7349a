/*
 * Draws a notice with a line that names its receivers, its text and the counts of those who got
 * and accepted it. A click on that line, or on the status, runs open from useReceivers, which
 * shows the panel at once and fills it when findReceivers answers. That joins two requests: who
 * the receivers are, and, for the author alone, who has accepted. The counts come from the message
 * itself and don't wait for either.
 */
import './cards.css';
import { observer } from 'mobx-react';
import { useState } from 'react';
import { persistently } from 'relvo';
import { isLost } from '../../../shared/answers/answer';
import { useLatest } from '../../../shared/answers/latest';
import { getText } from '../../../shared/lang';
import { listed } from '../../../shared/lang/punctuation';
import { kinds, msgTxt2html } from '../../../shared/messages';
import { loginText, mainAction } from '../../../shared/page';
import { nameOf } from '../../../shared/records';
import type { MessageBody } from '../../../shared/types';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { store } from '../../store';
import type { BubbleProps } from '../item';
import { ReadListPanel } from '../status';
import type { Readers } from '../status/readers';
import { Bubble } from './bubble';
import { emojis } from './emoji';
import { isHuge, Unfold, useHeightLimit } from './height-limit';
import { written } from './written';

const USER_SCENE = 'contacts_ferrow';
/** So many fit into the tooltip. */
const MOST_NAMES = 100;

interface Receivers extends Readers {
  /** Only the author hears who has answered. */
  isAuthor: boolean;
}

/**
 * Stands in until the answer is there, so the panel has lists to draw while it is loading.
 */
const NOBODY: Receivers = { readList: [], unreadList: [], isAuthor: false };

/**
 * Without a callId nothing is asked and the set is empty. A failed call becomes an empty answer,
 * so it can't make the Promise.all in findReceivers fail.
 */
async function findAccepted(callId: string | undefined): Promise<Set<string | undefined>> {
  if (!callId) return new Set();
  const ask = () => store.action.message.getCallList({ call_id: callId });
  const answer: Rec = await persistently(ask).catch(() => ({}));
  const { accepted } = record(answer.datas);
  return new Set(list(record(accepted).datas).map((one) => text(record(one).uid)));
}

/** Who has got the notice, and for its author who has accepted it. */
async function findReceivers(msg: MessageBody): Promise<Receivers> {
  const { receivers, callId } = kinds.strongNotice.read(msg);
  const isAuthor = loginText('uid') === msg.u?.uid;
  const uids = receivers.map(({ uid }) => uid);
  const ask = async (): Promise<Rec> =>
    (await mainAction()?.userInfo.getUserInfo(uids, USER_SCENE)) ?? {};
  // Both requests run at the same time. For anybody but the author the set of accepted uids is
  // empty, so all people land in unreadList, and the panel is told not to show the read list.
  const [answer, accepted] = await Promise.all([
    uids.length > 0 ? persistently(ask).catch((): Rec => ({})) : undefined,
    findAccepted(isAuthor ? callId : undefined),
  ]);
  // Users without a uid are dropped, as they couldn't be matched with those who accepted: two
  // users of whom one has no uid give one person.
  const told = list(record(answer).users).flatMap((user) => {
    const { uid, name, avatar } = record(user);
    const id = text(uid);
    return id ? [{ uid: id, name: text(name), avatar: text(avatar) }] : [];
  });
  // Without an answer they are those whom the notice names.
  const people = isLost(answer) ? receivers : told;
  // Both lists are cut from the same people by the same test, so a person stands in exactly one of
  // them, and the order is kept.
  return {
    isAuthor,
    readList: people.filter(({ uid }) => accepted.has(uid)),
    unreadList: people.filter(({ uid }) => !accepted.has(uid)),
  };
}

function useReceivers(msg: MessageBody) {
  const [isOpen, setOpen] = useState(false);
  const [found, setFound] = useState<Receivers>();
  const latest = useLatest();
  // The people are asked for again at each opening. Clearing found first makes the panel show that
  // it is loading, not the lists from last time.
  const open = () => {
    setOpen(true);
    setFound(undefined);
    void latest.use(findReceivers(msg), setFound);
  };
  // isAuthor is taken out because the panel gets it under another name, as showReadList. The rest
  // are the two lists.
  const { isAuthor, ...readers } = found ?? NOBODY;
  const panel = isOpen && (
    <ReadListPanel
      {...readers}
      loading={!found}
      showReadList={isAuthor}
      onClose={() => setOpen(false)}
      readTitle={getText('messagePage.status.accepted', '已接')}
      unreadTitle={getText('messagePage.status.unaccepted', '未接')}
    />
  );
  return { open, panel };
}

/** A strong notice, which stays above each receiver's window until he has seen it. */
export const StrongNoticeMessage = observer(function StrongNoticeMessage(props: BubbleProps) {
  const { data } = props;
  const { val = '', accept, receivers } = kinds.strongNotice.read(data.msg);
  const { open, panel } = useReceivers(data.msg);
  // A missing val counts as an empty string here. Further down an empty text is replaced by a
  // space before it is written.
  const isLarge = isHuge(val);
  const { limited, isFolded, unfold } = useHeightLimit(data.msg, isLarge);
  // The cut comes before the lookup of names: of 250 receivers 100 are looked up and listed, while
  // the count below still says 250.
  const names = receivers.slice(0, MOST_NAMES).map(({ uid, name }) => nameOf(uid, name));
  const line = `${getText('messagePage.notice.to', '发送给')} ${listed(names)}`;
  // A copy, so the message's own data stays as it is. With 12 receivers and accept at 5, the
  // status gets "12" and "5".
  const counted = {
    ...data,
    userNumber: String(receivers.length),
    readNumber: String(accept),
  };
  return (
    <Bubble
      message={props}
      look="notice"
      box={{ className: 'msg-notice' }}
      status={{ data: counted, openCallUserModal: open }}
    >
      <div className="msg-copy-el">
        <button type="button" className="msg-notice-head" title={line} onClick={open}>
          <SvgIcon type="iconqiangtongzhi" title={getText('messagePage.notice.title', '强通知')} />
          <span className="one-line">{line}</span>
        </button>
        <div
          ref={limited}
          className={isFolded ? 'msg-detail-folded' : undefined}
          {...written(val || ' ', (text) => msgTxt2html(text, [], emojis()), isFolded)}
        />
      </div>
      {isFolded && <Unfold onClick={unfold} />}
      {panel}
    </Bubble>
  );
});
