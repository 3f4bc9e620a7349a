/*
 * Edits the text and the class of one reply, for a new one as well as for a stored one. Both are
 * local state until the user confirms; then they go to `onEnterCbk`, and its answer decides
 * whether the dialog is removed. The class is picked from a menu that can also create one, and
 * this is stored at once through `replyActions`, independent of whether the reply is saved later.
 */
import { Button, Input, Modal, type ShowDom } from 'component-kit';
import { classNames } from 'component-kit/class-names';
import { useTyped } from 'component-kit/use-typed';
import { observer } from 'mobx-react';
import { type MouseEvent, useState } from 'react';
import { getText } from '../../../shared/lang';
import { openDialog } from '../../../shared/widgets/dialogs/own-layer';
import { RightMenus } from '../../../shared/widgets/right-menus';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { QuickReplyClassNameModal } from './class-name';
import { nameOf, replyActions, replyClasses, type Saved, told } from './replies';

interface ReplyRequest {
  title?: string;
  clsId?: string;
  defVal?: string;
  /** The dialog stays until this has been saved. */
  onEnterCbk(text: string, clsId?: string): Promise<Saved>;
}

const LONGEST = 5000;
/** How much lower the menu stands where it opens upwards: it then covers the selector. */
const BELOW = 27;

/** Into the stored list at once. The reply stays in its class until another is chosen. */
function addClass(): void {
  // Read once and used twice: the new list extends `clss`, and the same `clss` is passed as what
  // it was made from, even if the stored classes change while the name is being typed.
  const clss = replyClasses();
  QuickReplyClassNameModal({
    clss,
    onEnterCbk: (name) => {
      const { replaceQuickReplyCls, creatQRCls } = replyActions();
      void told('addClass', replaceQuickReplyCls([...clss, creatQRCls(name)], clss));
    },
  });
}

/**
 * The menu is built on each click, so a class that was added a moment ago is in it the next time.
 * Adding stands in a group of its own after the classes.
 */
function openClasses(event: MouseEvent<HTMLElement>, choose: (clsId: string) => void): void {
  const { left, bottom } = event.currentTarget.getBoundingClientRect();
  const classes = replyClasses().map((one) => ({
    title: nameOf(one),
    onClick: () => choose(one.classify_id),
  }));
  const add = { title: getText('convClass.add', '添加分组'), onClick: addClass };
  RightMenus.show({ left, top: bottom, topVDiff: -BELOW, list: [classes, [add]] });
}

const ReplyDialog = observer(function ReplyDialog(props: ReplyRequest & { layer: ShowDom }) {
  const { title, defVal = '', clsId: firstClass, onEnterCbk, layer } = props;
  const [text, setText] = useState(defVal);
  const [clsId, setClass] = useState(firstClass);
  const [isSaving, setSaving] = useState(false);
  // A text that is too long already can still become shorter.
  const writing = useTyped(text, (value) => {
    // The limit is 5000, or the present length if that is greater. A text of 6000 may shrink to
    // 5999 but not grow to 6001, and from then on 5999 is the limit, down to 5000. A value beyond
    // it is dropped whole, not cut.
    if (value.length <= Math.max(LONGEST, text.length)) setText(value);
  });
  const isTooLong = text.length > LONGEST;
  // Another class alone counts as a change, so a reply can be moved without touching its text.
  const isSame = text === defVal && clsId === firstClass;

  async function save(): Promise<void> {
    // Shows the button as loading while the answer is awaited. After a failure it is released with
    // text and class untouched, so the user can try again; after a success the dialog goes away
    // and needs no reset.
    setSaving(true);
    const { isOk } = await onEnterCbk(text, clsId);
    if (isOk) layer.remove();
    else setSaving(false);
  }

  // When no class is found for the id, the button shows '-' in place of a name.
  const chosen = replyActions().findQRCls(replyClasses(), clsId ?? '');
  return (
    <Modal
      visible
      rdom={layer}
      title={title ?? getText('quickReply.add', '添加快捷回复')}
      footer={
        <div className="kv-modal--footer">
          <span className="to-class">
            {getText('quickReply.toClass', '添加到分组：')}
            <button
              type="button"
              className="panel-link-default"
              onClick={(event) => openClasses(event, setClass)}
            >
              {chosen ? nameOf(chosen) : '-'}
              <SvgIcon type="xiala" />
            </button>
          </span>
          <Button onClick={() => layer.remove()}>{getText('button.no', '取消')}</Button>
          <Button
            type="primary"
            loading={isSaving}
            disabled={isTooLong || text.trim() === '' || isSame}
            onClick={() => void save()}
          >
            {getText('button.yes', '确定')}
          </Button>
        </div>
      }
    >
      <Input.TextArea
        className="reply-text"
        rows={6}
        {...writing}
        placeholder={getText('quickReply.hint', '请输入快捷回复内容（限制5000个字）')}
      />
      <small className={classNames('reply-counter', isTooLong && 'is-too-long')}>
        {text.length}/{LONGEST}
      </small>
    </Modal>
  );
});

/** Asks for the text of a reply and its class. */
export const QuickReplyEditModal = (request: ReplyRequest): ShowDom =>
  openDialog((layer) => <ReplyDialog {...request} layer={layer} />);
