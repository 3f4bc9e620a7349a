/*
 * Shows the stored quick replies by class, puts a chosen one into the conversation and opens the
 * dialogs that change them. The classes and the current tab live in the page's main state; actions
 * change them there, and the observers here render again. Each change runs through `told`, which
 * reports its end and returns the answer to the dialog that asked. The conversation is noted when
 * the list opens and travels down to `write`, so a reply chosen later still goes there.
 */
import './quick-replies.css';
import { Loading, Modal, type ShowDom } from 'component-kit';
import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import { useEffect, useState } from 'react';
import { getText } from '../../../shared/lang';
import { mainState } from '../../../shared/page';
import { confirmDialog } from '../../../shared/widgets/dialogs';
import { openDialog } from '../../../shared/widgets/dialogs/own-layer';
import { requestTip } from '../../../shared/widgets/request-tip';
import { RetryLink } from '../../../shared/widgets/retry-link';
import { ToolButton } from '../../../shared/widgets/tool-button';
import { useWheel } from '../../../shared/widgets/use-wheel';
import { changeWritten } from '../editor/of-session';
import { QuickReplyClassManager } from './class-manager';
import { DEFAULT_CLASS, nameOf, type Reply, replyActions, replyClasses, told } from './replies';
import { QuickReplyEditModal } from './reply-dialog';
import { EditableRow } from './row';

const ADD = '0';

function add(clsId: string): void {
  QuickReplyEditModal({
    clsId,
    // The class chosen in the dialog wins; `clsId`, the tab that was open, steps in when the
    // answer names none.
    onEnterCbk: (text, chosen = clsId) => told('add', replyActions().addQuickReply(text, chosen)),
  });
}

/** A reply that goes to another class is a new one there. */
function change({ id }: Reply, from: string, text: string, to: string) {
  // The text goes along in both cases, so a new text and a new class are saved by one call. From
  // class '1' to '1' the reply is edited in place; from '1' to another id it is moved.
  const { editQuickReply, moveQuickReply } = replyActions();
  return to === from ? editQuickReply(text, id, from) : moveQuickReply(text, id, from, to);
}

function edit(reply: Reply, clsId: string): void {
  QuickReplyEditModal({
    title: getText('quickReply.edit', '编辑快捷回复'),
    clsId,
    defVal: reply.txt,
    // `clsId` is where the reply is now, and `chosen` is where it shall be. Without a choice both
    // are the same, which makes it a plain edit.
    onEnterCbk: (text, chosen = clsId) => told('edit', change(reply, clsId, text, chosen)),
  });
}

async function remove({ id }: Reply, clsId: string): Promise<void> {
  const answer = await confirmDialog({
    title: getText('quickReply.removeTitle', '确认删除'),
    content: getText('quickReply.removeContent', '确定要删除该条快捷回复吗？'),
    btnType: 'danger',
  });
  // Any answer other than 'enter' leaves the reply alone.
  if (answer === 'enter') await told('remove', replyActions().delQuickReply(id, clsId));
}

const manage = () =>
  QuickReplyClassManager({
    // The manager needs just a yes or no to its save; the notice about success or failure has been
    // shown by `told` by then.
    onEnterCbk: async (classes, shown) =>
      (await told('classes', replyActions().replaceQuickReplyCls(classes, shown))).isOk,
  });

const Tabs = observer(function Tabs({ current }: { current: string }) {
  const strip = useWheel();
  const classes = replyClasses();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the classes may have moved it
  useEffect(() => {
    // After a change of tab or of the classes, the active tab may lie outside the visible part of
    // the strip. With 'nearest', one that is already in view isn't moved sideways.
    strip.current?.querySelector('.active')?.scrollIntoView({ inline: 'nearest' });
  }, [classes, current]);
  const title = getText('quickReply.manage', '分组管理');
  return (
    <div className="cls-list-wrap">
      <div ref={strip} className="cls-items" role="tablist">
        {classes.map((one) => (
          <button
            key={one.classify_id}
            type="button"
            role="tab"
            aria-selected={one.classify_id === current}
            className={classNames('cls-item', one.classify_id === current && 'active')}
            title={nameOf(one)}
            onClick={() => replyActions().setCurrQuickReplyClsId(one.classify_id)}
          >
            <span className="one-line">{nameOf(one)}</span>
          </button>
        ))}
      </div>
      <ToolButton icon="iconshezhi1" title={title} onClick={manage} />
    </div>
  );
});

/**
 * Shown in an empty class. If the replies couldn't be read, says that, so that the user doesn't
 * think they are gone.
 */
const Nothing = observer(function Nothing({ retry }: { retry(): void }) {
  // A `key` in the configuration counts as having been read: the class is then really empty.
  // Without it, or without a state at all, the failure is shown, and the retry sets `isLoading`,
  // which makes the effect in `QuickReplies` read again.
  if (mainState()?.msgTrain.quickReplyConf.key) {
    return <li className="reply-none">{getText('quickReply.none', '该分组暂无快捷回复')}</li>;
  }
  return (
    <li className="reply-none" role="alert">
      {getText('quickReply.unread', '快捷回复数据读取失败，请稍后重试。')}
      <RetryLink onClick={retry} />
    </li>
  );
});

/** Inserts a reply at the caret, or adds it to the draft if another conversation is open by now. */
const write = (sessionId: string, text: string) =>
  changeWritten(sessionId, {
    inEditor: (editor) => editor.insertText(text),
    // A draft holds its text twice, whole in `txt` and in parts in `msgs`, so both have to grow by
    // the same words. With `txt` 'a' and the reply 'b', `txt` becomes 'ab' and `msgs` gets one
    // more part with 'b'. All else in the draft is kept.
    inDraft: ({ txt, msgs, ...draft }) => ({
      ...draft,
      txt: txt + text,
      msgs: [...msgs, { key: 'txt', val: text }],
    }),
  });

interface QuickRepliesProps {
  layer: ShowDom;
  /** The conversation in which the list was opened. Another one may be open by now. */
  sessionId?: string;
}

const QuickReplies = observer(function QuickReplies({ layer, sessionId }: QuickRepliesProps) {
  // Starts as true, so the first run of the effect below reads the replies. Setting it to true
  // again is how a retry is asked for; `finally` ends it after a failure too, or the spinner would
  // stay.
  const [isLoading, setLoading] = useState(true);
  // The current tab outlives the dialog in the main state, so each opening puts it back to the
  // default class.
  useEffect(() => replyActions().setCurrQuickReplyClsId(DEFAULT_CLASS), []);
  useEffect(() => {
    if (!isLoading) return;
    void replyActions()
      .getQuickReplyConf()
      .finally(() => setLoading(false));
  }, [isLoading]);
  const current = mainState()?.msgTrain.currQuickReplyClsId ?? DEFAULT_CLASS;
  const classes = replyClasses();
  // If no class is found for the current id, the list is empty and `Nothing` is shown.
  const replies = replyActions().findQRCls(classes, current)?.replys ?? [];

  function insert(text: string): void {
    // A reply without text is shown by its row as damaged; a click on it inserts nothing and
    // leaves the list open.
    if (!text) return;
    // Takes both an editor that is there now and a conversation noted at the opening. If either is
    // missing, the list stays open and an error is shown.
    if (window._msgInputCom && sessionId) {
      layer.remove();
      void write(sessionId, text);
      return;
    }
    const errMsg = getText(
      'quickReply.noEditor',
      '插入快捷回复失败，可能是您的操作关闭了消息输入框。',
    );
    requestTip.show({ errMsg, errStatus: 'error' });
  }

  return (
    <Modal
      visible
      rdom={layer}
      className="quick-replies"
      title={getText('quickReply.title', '快捷回复')}
      btn={[
        { txt: getText('quickReply.add', '添加快捷回复'), className: 'cls-add' },
        { txt: getText('button.no', '取消') },
      ]}
      onClickKey={(key) => {
        // '0' is the first entry of `btn`, the one that adds. It opens the second dialog with the
        // current tab as the class; other keys are left to the modal.
        if (key !== ADD) return undefined;
        add(current);
        return false;
      }}
    >
      {classes.length > 0 && <Tabs current={current} />}
      {isLoading ? (
        <div className="reply-none">
          <Loading />
        </div>
      ) : (
        <ul className="reply-list">
          {replies.map((reply) => (
            <EditableRow
              key={reply.id}
              text={reply.txt}
              onClick={() => insert(reply.txt)}
              onEdit={() => edit(reply, current)}
              onRemove={() => void remove(reply, current)}
            />
          ))}
          {replies.length === 0 && <Nothing retry={() => setLoading(true)} />}
        </ul>
      )}
    </Modal>
  );
});

/** The texts that the user sends again and again. One that is chosen goes into the editor. */
export function QuickReplyModal(): ShowDom {
  const sessionId = window._msgInputCom?.sessionId;
  return openDialog((layer) => <QuickReplies layer={layer} sessionId={sessionId} />);
}
