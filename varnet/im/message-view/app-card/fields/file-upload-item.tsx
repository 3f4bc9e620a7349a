/*
 * Shows one file of a form and uploads it while it has a `File` but no id yet. The effect in
 * `useUpload` runs once for each attempt; success hands the id and size to the parent, whose new
 * entry then stops further uploads. Failure shows a retry link, and removing the item aborts what
 * is still running.
 */
import { useStable } from 'component-kit/use-stable';
import { useEffect, useState } from 'react';
import { codeOf } from '../../../../shared/answers/answer';
import { getText } from '../../../../shared/lang';
import { loginAddress, mainAction } from '../../../../shared/page';
import { number, text } from '../../../../shared/values/read';
import { FileIcon } from '../../../../shared/widgets/file-icon';
import { RetryLink } from '../../../../shared/widgets/retry-link';
import { SvgIcon } from '../../../../shared/widgets/svg-icon';
import { openable } from '../../../store/links';
import type { CardFile } from '../card-fields';
import { keptTip } from '../kept-tip';

interface UploadItemProps {
  entry: CardFile;
  disabled: boolean;
  onDone(uploaded: Pick<CardFile, 'id' | 'size'>): void;
  onRemove(): void;
}

/**
 * Only the part after the last dot counts: 'a.tar.gz' gives 'gz', and 'README' gives an empty
 * text.
 */
const extensionOf = (name: string): string =>
  (name.includes('.') ? name.split('.').pop() : '') ?? '';

/** Sends the file as soon as it is listed, and again when the user says so. */
function useUpload({ file, id }: CardFile, onDone: UploadItemProps['onDone']) {
  const [progress, setProgress] = useState(0);
  const [attempt, setAttempt] = useState(1);
  // Holds the number of the attempt that failed, 0 for none. When attempt 1 fails, both numbers
  // are 1 and the link shows; a retry makes the attempt 2, which clears the failure without
  // another reset.
  const [failed, setFailed] = useState(0);
  // The parent passes a new function at each drawing. With `onDone` itself among the dependencies,
  // every drawing would abort the upload and start it again.
  const done = useStable(onDone);
  const isNeeded = file !== undefined && !id;
  useEffect(() => {
    const upload =
      isNeeded &&
      mainAction()?.file.sendFile({ file, onProgress: (sent) => setProgress(sent.progress) });
    if (!upload) return;
    let isGone = false;
    const end = (answer: unknown) => {
      const { fid, size, ...rest } = answer as Record<string, unknown>;
      if (isGone) return;
      // Success needs an id as well as code 0, because the entry counts as uploaded only by its
      // id.
      if (codeOf(rest) === 0 && text(fid)) return done({ id: text(fid), size: number(size) });
      setFailed(attempt);
      keptTip(getText('messageApp.error.upload', '文件上传失败'));
    };
    // A rejected upload becomes an empty answer, which has no `fid` and so takes the path of a
    // failure.
    upload.then(end, () => end({}));
    return () => {
      // Set before the abort, so that an upload that ends because of it neither shows a failure
      // nor reports to an entry that is gone.
      isGone = true;
      upload.abort();
    };
  }, [file, isNeeded, attempt, done]);
  const retry = () => {
    setProgress(0);
    setAttempt(attempt + 1);
  };
  return { progress, isFailed: failed === attempt, retry };
}

function Name({ id, name }: CardFile) {
  const address =
    id && openable(`${loginAddress('web_client')}/file/get?fid=${encodeURIComponent(id)}`);
  return address ? (
    <button
      type="button"
      className="one-line"
      title={name}
      onClick={() => window.open(address, '文件预览')}
    >
      {name}
    </button>
  ) : (
    <span className="one-line" title={name}>
      {name}
    </span>
  );
}

/** A file of a form, on its way or there. */
export function FileUploadItem({ entry, disabled, onDone, onRemove }: UploadItemProps) {
  const { progress, isFailed, retry } = useUpload(entry, onDone);
  return (
    <li className="card-file">
      <FileIcon ext={extensionOf(entry.name)} />
      <Name {...entry} />
      {isFailed && <RetryLink onClick={retry} />}
      {!disabled && (
        <button
          type="button"
          className="status-tool"
          title={getText('messageApp.remove', '移除')}
          onClick={onRemove}
        >
          <SvgIcon type="iconguanbibiaoqian" />
        </button>
      )}
      {!entry.id && !isFailed && (
        <span className="card-file-progress">
          <i style={{ width: `${progress * 100}%` }} />
        </span>
      )}
    </li>
  );
}
