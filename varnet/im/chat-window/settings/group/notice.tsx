/*
 * Shows a group's notice and lets those who lead the group write another. `NoticeDialog` holds the
 * mode, the text to publish and the saving state, and `GroupNoticeBox` draws the notice or a field
 * with a counter. Typed text goes up through `onChange`, and `publish` sends it to the store's
 * `updateGroup`. The dialog closes when that succeeds and stays open with the text when it fails.
 */
import { Modal, type ModalButton } from 'component-kit';
import { focusAtEnd } from 'component-kit/focus';
import { useTyped } from 'component-kit/use-typed';
import { useState } from 'react';
import { isResSuccess } from '../../../../shared/answers/answer';
import { useLatest } from '../../../../shared/answers/latest';
import { getText } from '../../../../shared/lang';
import { imgMark2HTML, msgTxt2html } from '../../../../shared/messages';
import { record, text } from '../../../../shared/values/read';
import { AppCheckbox } from '../../../../shared/widgets/app-checkbox';
import { leads } from '../../../members/roles';
import { written } from '../../../message-view/bubbles/written';
import { store } from '../../../store';
import type { GroupInfo } from '../../../store/groups/state';
import { isOurs } from '../../../store/links';

const LONGEST = 1000;
const MASK = '-2';
const CLOSE = '-1';

/**
 * Gives an empty string when the group has no notice text, which the callers take for "not set".
 */
export const noticeOf = ({ notice }: GroupInfo): string => text(record(notice).groupNotice) ?? '';

/**
 * The text becomes HTML first, and image marks are replaced in the result. The other way round,
 * the tags made for images would go through `msgTxt2html` as if they had been typed.
 */
const toHtml = (text: string): string =>
  imgMark2HTML(msgTxt2html(text, [], store.state.emo.emoInfo), isOurs);

interface GroupNoticeBoxProps {
  title: string;
  edit: boolean;
  onChange(text: string): void;
}

/** The notice as its readers see it, or to be written. */
export function GroupNoticeBox({ title, edit, onChange }: GroupNoticeBoxProps) {
  // `title` counts at mounting only. The dialog gives the box a new key when the mode changes, so
  // the field starts from the notice.
  const [typed, type] = useState(title);
  const writing = useTyped(typed, (value) => {
    // A value that is too long is dropped whole, not cut: with 990 characters there, pasting 20
    // more changes neither this state nor the parent's text.
    if (value.length > LONGEST) return;
    type(value);
    onChange(value);
  });
  if (!edit) {
    return <div className="group-notice-text" {...written(title, toHtml)} />;
  }
  const hint = getText('groupNotice.placeholder', '请输入要发布的群公告内容');
  return (
    <>
      <textarea
        ref={focusAtEnd}
        className="group-notice-field"
        rows={8}
        {...writing}
        placeholder={hint}
        aria-label={hint}
      />
      <small className="counter">
        {typed.length}/{LONGEST}
      </small>
    </>
  );
}

/** Shows the notice. Those who lead the group can write another. */
export function NoticeDialog({ group, onClose }: { group: GroupInfo; onClose(): void }) {
  const notice = noticeOf(group);
  const isLeader = leads(group.permissions);
  // A leader finds the field open if there is no notice yet. Otherwise he sees the notice first
  // and has to choose editing.
  const [isEdited, edit] = useState(isLeader && !notice);
  // Undefined until the first change, so an untouched notice can't be published again. An emptied
  // field disables the button as well.
  const [typed, type] = useState<string>();
  const [isOnTop, setOnTop] = useState(true);
  const [isSaving, setSaving] = useState(false);
  const latest = useLatest();

  // A failure ends the loading state and keeps the dialog, so the user can try again with the same
  // text.
  async function publish(announce: string): Promise<void> {
    const counts = latest.join();
    setSaving(true);
    const settings = { group_id: group.id, announce, noticeStick: isOnTop };
    const answer = await store.action.group.updateGroup(settings);
    // Another dialog may stand in this one's place by now.
    if (!counts()) return;
    setSaving(false);
    if (isResSuccess(answer)) onClose();
  }

  const no: ModalButton = { txt: getText('button.no', '取消') };
  const publishing: ModalButton = {
    txt: getText('groupNotice.button.publish', '发布'),
    type: 'primary',
    disabled: !typed,
    loading: isSaving,
  };
  const editing: ModalButton = { txt: getText('groupNotice.button.edit', '编辑'), type: 'primary' };
  // The order matters, as `onClickKey` gets the index: while editing, '0' cancels and '1'
  // publishes. While reading there is one button, '0', which edits for a leader and closes for
  // others.
  const buttons = isEdited ? [no, publishing] : [isLeader ? editing : no];

  // Saving takes a while: the dialog closes itself.
  const onClickKey = (key: string): false => {
    // A click on the mask is ignored, so a stray one doesn't throw away a draft.
    if (key === MASK) return false;
    // For '-1' this is undefined, which is why closing is tested by its key. The others are
    // compared by identity, which holds because the buttons and this handler come from the same
    // render.
    const button = buttons[Number(key)];
    if (key === CLOSE || button === no) onClose();
    else if (button === editing) edit(true);
    else if (typed && !isSaving) void publish(typed);
    return false;
  };
  return (
    <Modal
      visible
      className="group-notice"
      title={getText('groupDetails.notice', '群聊公告')}
      btn={buttons}
      onClickKey={onClickKey}
    >
      <GroupNoticeBox key={String(isEdited)} title={notice} edit={isEdited} onChange={type} />
      {isEdited && (
        <AppCheckbox checked={isOnTop} onChange={setOnTop}>
          {getText('groupNotice.onTop', '置顶群公告')}
        </AppCheckbox>
      )}
      {!isLeader && (
        <p className="group-notice-hint">
          {getText('groupNotice.hint', '只有群主和管理员才能修改群公告')}
        </p>
      )}
    </Modal>
  );
}
