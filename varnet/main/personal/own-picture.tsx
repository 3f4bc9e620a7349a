/*
 * Renders the camera button with which the user replaces his picture. The chosen file passes a
 * check of its name, then the cropper, then the upload, after which `onUpdateAvatar` lets the
 * owner refresh what he shows. While that lasts the input is disabled and a spinner replaces the
 * icon.
 */
import { Loading } from 'component-kit';
import { type ChangeEvent, useState } from 'react';
import { reasonOf } from '../../shared/answers/answer';
import { useLatest } from '../../shared/answers/latest';
import { getText } from '../../shared/lang';
import { showCropperModal } from '../../shared/widgets/cropper';
import { SvgIcon } from '../../shared/widgets/svg-icon';
import { toast } from '../../shared/widgets/toast';
import { store } from '../store';
import { DIALOG_LAYER } from './layers';

const PICTURES = /\.(?:jpe?g|png)$/i;
const ERROR_SECONDS = 5;

const fail = (content: string): void => void toast.error({ content, duration: ERROR_SECONDS });

async function chooseSquare(imageFile: File): Promise<File | undefined> {
  // `accept` on the input is only a hint to the file dialog, so the name is checked again. "A.JPG"
  // passes, "a.gif" ends here with a message.
  if (!PICTURES.test(imageFile.name)) {
    fail(getText('infoCard.avatarKind', '头像图片仅支持jpg、png，请重新选择。'));
    return undefined;
  }
  const maskProps = { style: { zIndex: DIALOG_LAYER } };
  const result = await showCropperModal({ imageFile, maskProps });
  return result.isOk ? result.file : undefined;
}

/**
 * An answer without `fid` or `url` is reported here and doesn't reject, so the caller's next step
 * runs in that case too.
 */
async function upload(file: File): Promise<void> {
  const answer = await store.action.userInfo.uploadAvatar(file);
  if (answer.fid && answer.url) return;
  fail(getText('infoCard.avatarFailed', '头像上传失败：') + reasonOf(answer));
}

/** Lets the user choose another picture of himself. */
export function OwnPicture({ onUpdateAvatar }: { onUpdateAvatar(): Promise<void> }) {
  const [isSaving, setSaving] = useState(false);
  const latest = useLatest();
  const title = getText('cropper.title', '更换头像');

  async function change({ target }: ChangeEvent<HTMLInputElement>): Promise<void> {
    // Taken before the value is reset, because the reset empties the input's list of files.
    const [chosen] = target.files ?? [];
    // The same file can then be chosen again.
    target.value = '';
    const file = chosen && (await chooseSquare(chosen));
    if (!file) return;
    // Set only after the cropper is done, so that cancelling it never shows the spinner.
    setSaving(true);
    await latest.use(upload(file).then(onUpdateAvatar), () => setSaving(false));
  }

  return (
    <label className="tool personal-camera" title={title}>
      {isSaving ? <Loading size="small" /> : <SvgIcon type="iconxiangji" />}
      <input
        type="file"
        accept=".jpg,.jpeg,.png"
        className="visually-hidden"
        aria-label={title}
        disabled={isSaving}
        onChange={(event) => void change(event)}
      />
    </label>
  );
}
