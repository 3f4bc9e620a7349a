/*
 * Shows the dialog that sends an urgent notice to people of a conversation, in the app alone or
 * also by SMS or phone. In a group the user ticks the recipients among the loaded members;
 * otherwise the other person is the fixed recipient. Pressing the confirming button checks text
 * and recipients and then makes one request through the store. Success closes the dialog, while a
 * failure is told in a toast and leaves text and ticks in place for another try.
 */
import './strong-notice.css';
import { Input, Modal } from 'component-kit';
import { selectWords } from 'component-kit/kept-focus';
import { observer } from 'mobx-react';
import { useEffect, useMemo, useState } from 'react';
import { codeOf, reasonOf } from '../../../shared/answers/answer';
import { useLatest } from '../../../shared/answers/latest';
import { getText } from '../../../shared/lang';
import { companyConfig } from '../../../shared/page';
import type { SessionRecord } from '../../../shared/types';
import { text } from '../../../shared/values/read';
import { PanelTooltip } from '../../../shared/widgets/panel-tooltip';
import { SearchField } from '../../../shared/widgets/search-field';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { toast } from '../../../shared/widgets/toast';
import { matchGroupMember } from '../../members/match';
import { membersOf } from '../../members/members-of';
import { store } from '../../store';
import type { GroupMemberRecord } from '../../store/groups/state';
import { candidatesOf, isGroup } from './candidates';
import { Recipients } from './recipients';

interface StrongNoticeProps {
  session: SessionRecord;
  /**
   * Read on the first drawing only, so a later change doesn't touch what the user has typed. An
   * empty string stays empty; only a missing value gives the usual sentence.
   */
  content?: string;
  /**
   * Called after a successful send and when the user cancels, but not after a failure.
   */
  closeCbk(): void;
}

/**
 * The refusal text names the number 60 itself, so both have to change together.
 */
const LONGEST = 60;
const TOAST_SECONDS = 4;
const OK = '1';
const MASK = '-2';

const ON = '1';
/**
 * The request carries its switches as the strings '1' and '0', not as booleans.
 */
const flag = (isOn: boolean): string => (isOn ? ON : '0');

/** Why such a notice can't be sent, if it can't. */
function refusalOf(content: string, { length }: readonly GroupMemberRecord[]): string | undefined {
  // The first reason found is the one told, so an empty text is named before missing recipients.
  // 60 characters still pass, 61 are refused.
  if (!content) return getText('strongNotice.empty', '强通知内容不可以为空！');
  if (length === 0) return getText('strongNotice.noRecipient', '必须选择强通知接收者！');
  if (content.length <= LONGEST) return undefined;
  return getText('strongNotice.tooLong', '强通知最多允许输入60个字。');
}

type Way = 'app' | 'sms' | 'phone';

const tell = (content: string): void =>
  void toast.error({ content, duration: TOAST_SECONDS, animate: true });

/** How else than in the client the organisation lets notices go. */
function waysOf(): { way: Way; name: string }[] {
  // The settings may be missing altogether, which leaves both extra ways off. String() lets the
  // number 1 count like the text '1'.
  const { sms_notice, call_notice } = companyConfig().corp_conf ?? {};
  const inApp = { way: 'app' as const, name: getText('strongNotice.app', '应用内') };
  const sms = { way: 'sms' as const, name: getText('strongNotice.sms', '应用内+短信') };
  const phone = { way: 'phone' as const, name: getText('strongNotice.phone', '应用内+电话') };
  const others = [
    ...(String(sms_notice) === ON ? [sms] : []),
    ...(String(call_notice) === ON ? [phone] : []),
  ];
  // Without an extra way there is nothing to choose, so even the way inside the app is left out,
  // and Ways draws nothing.
  return others.length > 0 ? [inApp, ...others] : [];
}

function Ways({ way, onChange }: { way: Way; onChange(way: Way): void }) {
  const ways = waysOf();
  const { notice_text: explanation } = companyConfig().corp_conf ?? {};
  if (ways.length === 0) return null;
  return (
    <>
      <h3>
        {getText('strongNotice.way', '发送方式')}
        {explanation && (
          <PanelTooltip title={explanation}>
            <span>
              <SvgIcon type="iconwenhao" />
            </span>
          </PanelTooltip>
        )}
      </h3>
      <div className="call-ways" role="radiogroup">
        {ways.map((one) => (
          <label key={one.way}>
            <input
              type="radio"
              name="strong-notice-way"
              checked={one.way === way}
              onChange={() => onChange(one.way)}
            />
            {one.name}
          </label>
        ))}
      </div>
    </>
  );
}

/** Whether the members of a group are still on their way. A list that is known is good enough. */
function useMembers(session: SessionRecord): boolean {
  const { id } = session;
  // Only a group whose list is still empty starts out loading; a conversation between two never
  // does.
  const [isLoading, setLoading] = useState(isGroup(session) && membersOf(id).length === 0);
  const latest = useLatest();
  useEffect(() => {
    // Ending the loading runs this effect again, and this keeps it from asking for the list a
    // second time.
    if (!isLoading) return;
    void latest.use(store.action.group.syncGroupMemberList(id, true), () => setLoading(false));
  }, [isLoading, id, latest]);
  return isLoading;
}

/** Alerts people of a conversation more urgently than a message does. */
export const StrongNoticeModal = observer(function StrongNoticeModal(props: StrongNoticeProps) {
  const { session, closeCbk } = props;
  const [content, setContent] = useState(
    props.content ?? getText('strongNotice.usual', '你好，我有急事找你。'),
  );
  // Stays at 'app' when no choice is offered, and the request then has both switches off.
  const [way, setWay] = useState<Way>('app');
  // Narrows only the candidates on show. The chosen people and their number in the heading don't
  // depend on it.
  const [keyword, setKeyword] = useState('');
  // Used in groups only. It may still hold people who have left, so everything else reads chosen
  // instead.
  const [ticked, setTicked] = useState<readonly GroupMemberRecord[]>([]);
  const [isSending, setSending] = useState(false);
  const isLoading = useMembers(session);
  const latest = useLatest();
  const ofGroup = isGroup(session);
  const members = membersOf(session.id);
  // Outside of groups candidatesOf builds a new list on each call; the memo keeps it the same
  // until session or members change.
  const all = useMemo(() => candidatesOf(session, members), [session, members]);
  // People who have left the group meanwhile are left out.
  const chosen = ofGroup
    ? ticked.filter(({ uid }) => all.some((candidate) => candidate.uid === uid))
    : all;

  function send(): void {
    // One notice at a time: further presses do nothing until the answer has come.
    if (isSending) return;
    // The button is already disabled without text or recipients, but a text that is too long is
    // found only here.
    const refusal = refusalOf(content, chosen);
    if (refusal) {
      tell(refusal);
      return;
    }
    setSending(true);
    // With 'sms' chosen this gives sms_notice '1' and call_notice '0'; with 'app' both are '0'. A
    // recipient without a readable cid gets an empty one.
    const request = {
      content,
      sms_notice: flag(way === 'sms'),
      call_notice: flag(way === 'phone'),
      conversation: { type: session.type, targeted: session.id },
      to_users: chosen.map(({ uid, cid }) => ({ uid, cid: text(cid) ?? '' })),
    };
    void latest.use(store.action.message.createCall(request), (answer) => {
      // Comes before the look at the answer, so that the button works again after a failure.
      setSending(false);
      if (codeOf(answer) === 0) return closeCbk();
      tell(getText('strongNotice.failed', '强通知发送失败，错误信息：') + reasonOf(answer));
    });
  }

  const title = ofGroup
    ? getText('strongNotice.toGroup', '发送群内强通知')
    : getText('strongNotice.toPerson', '发送单聊强通知');
  return (
    <Modal
      visible
      className="modal-create-call"
      title={title}
      btn={[
        { txt: getText('button.no', '取消') },
        {
          txt: getText('button.yes', '确定'),
          type: 'primary',
          loading: isSending,
          disabled: chosen.length === 0 || !content,
        },
      ]}
      onClickKey={(key) => {
        // A press on the mask is ignored, so a stray click doesn't lose the typed text. Each key
        // other than these two closes the dialog.
        if (key === OK) send();
        else if (key !== MASK) closeCbk();
        return false;
      }}
    >
      <Input.TextArea
        rows={2}
        value={content}
        placeholder={getText('strongNotice.hint', '请输入通知内容')}
        onChange={({ target }) => setContent(target.value)}
      />
      <Ways way={way} onChange={setWay} />
      <h3>
        {getText('strongNotice.recipients', '通知接收人($0人)', [chosen.length])}
        {ofGroup && (
          <SearchField
            value={keyword}
            placeholder={getText('strongNotice.search', '按名字搜索(支持全拼或首字母)')}
            onChange={setKeyword}
          />
        )}
      </h3>
      <Recipients
        candidates={keyword ? all.filter((one) => matchGroupMember(one, keyword)) : all}
        isLoading={isLoading}
        chosen={chosen}
        onChange={
          ofGroup
            ? (now) => {
                // Only groups get this handler; the single recipient of other conversations can't
                // be changed.
                setTicked(now);
                selectWords();
              }
            : undefined
        }
      />
    </Modal>
  );
});
