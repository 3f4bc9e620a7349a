/*
 * Opens a dialog in which a picture is cut to a square, and answers with a promise. CropArea loads
 * the file into an image, builds a Cropper on it and passes it up through onCropper. CropperModal
 * keeps that Cropper in a ref, so a click on the confirm key hands the current one to cut, which
 * makes the new file. Success, failure and closing all come back as a resolved CropperResult, so
 * callers test its flags and need not catch a failed cut.
 */
import './cropper.css';
import { Modal, type ModalProps, ShowDom } from 'component-kit';
import Cropper from 'cropperjs';
import { useEffect, useRef, useState } from 'react';
import { getText } from '../../lang';
import { toast } from '../toast';

/** Pixels of either side. */
const LARGEST = 700;
const ERROR_SECONDS = 3;
const MASK = '-2';
const ENTER = '1';

type CropperResult =
  | { isOk: true; file: File }
  | { isOk?: undefined; isClose: true }
  | { isOk?: undefined; isErr: true; errMsg: string };

interface CropperOptions {
  imageFile: File;
  maskProps?: ModalProps['maskProps'];
}

type CropperModalProps = CropperOptions & { promiseResolve(result: CropperResult): void };

function tell(errMsg: string): void {
  toast.error({ content: errMsg, duration: ERROR_SECONDS });
}

/** What lies in the box, under the name of the chosen file. */
async function cut(cropper: Cropper | undefined, file: File): Promise<CropperResult> {
  // The box is scaled down but not up: a box of 1200 pixels gives 700 by 700, one of 300 stays
  // 300.
  const side = Math.min(cropper?.getData(true).width ?? 0, LARGEST);
  const canvas = cropper?.getCroppedCanvas({ width: side, height: side });
  const data = await new Promise<Blob | null>((resolve) => {
    // The callback may get null when the canvas cannot be encoded. Without a canvas the promise
    // still has to resolve, or the dialog would wait for ever.
    if (canvas) canvas.toBlob(resolve, 'image/png');
    else resolve(null);
  });
  if (data) {
    const { name, type } = file;
    return { isOk: true, file: new File([data], name, { type, lastModified: Date.now() }) };
  }
  // The user has already seen the message when the caller gets it in errMsg.
  const errMsg = cropper
    ? getText('cropper.failed', '图片裁切失败，请重新选择图片后重试。')
    : getText('cropper.missing', '图片裁切组件异常，请重试。');
  tell(errMsg);
  return { isErr: true, errMsg };
}

interface CropAreaProps {
  file: File;
  /** Gets the cropper once the picture is there, and nothing when both go. */
  onCropper(cropper?: Cropper): void;
}

/** The picture with its box, and what the box holds. */
function CropArea({ file, onCropper }: CropAreaProps) {
  const picture = useRef<HTMLImageElement>(null);
  const preview = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const image = picture.current;
    const shown = preview.current;
    if (!image || !shown) return;
    const address = URL.createObjectURL(file);
    let cropper: Cropper | undefined;
    image.onload = () => {
      // A further load event of the same element must not build a second cropper.
      image.onload = null;
      cropper = new Cropper(image, {
        aspectRatio: 1,
        viewMode: 1,
        autoCropArea: 1,
        responsive: false,
        preview: shown,
      });
      onCropper(cropper);
    };
    // No cropper is handed up in this case, so confirming afterwards ends in the "missing" message
    // of cut.
    image.onerror = () => tell(getText('cropper.invalid', '无效的图片资源，请重新选择。'));
    image.src = address;
    // The handlers go first, so that a late load builds nothing after the cleanup. The owner's ref
    // is emptied before the cropper is destroyed, so that cut does not pick up a dead one.
    return () => {
      image.onload = null;
      image.onerror = null;
      onCropper();
      cropper?.destroy();
      URL.revokeObjectURL(address);
    };
  }, [file, onCropper]);
  return (
    <div className="avatar-cropper-parts">
      <figure>
        <figcaption>{getText('cropper.original', '原图裁切')}</figcaption>
        <div className="avatar-cropper-area">
          <img ref={picture} alt="" />
        </div>
      </figure>
      <figure>
        <figcaption>{getText('cropper.preview', '效果预览')}</figcaption>
        <div ref={preview} className="avatar-cropper-preview" />
        <small>60*60</small>
      </figure>
    </div>
  );
}

function CropperModal({ imageFile, maskProps, promiseResolve }: CropperModalProps) {
  const cropper = useRef<Cropper>(undefined);
  // Made once, because the effect of CropArea depends on this function: a new one at each render
  // would destroy the cropper and lose the user's box.
  const [keep] = useState(() => (current?: Cropper) => {
    cropper.current = current;
  });
  // A click on the mask leaves the promise open. Keys other than the mask and confirm count as
  // closing.
  const onClickKey = (key: string): false => {
    if (key === ENTER) void cut(cropper.current, imageFile).then(promiseResolve);
    else if (key !== MASK) promiseResolve({ isClose: true });
    return false;
  };
  return (
    <Modal
      visible
      title={getText('cropper.title', '更换头像')}
      maskProps={{ ...maskProps, className: `cropper-modal-wrap ${maskProps?.className ?? ''}` }}
      onClickKey={onClickKey}
    >
      <CropArea file={imageFile} onCropper={keep} />
    </Modal>
  );
}

const open = ShowDom.promiseFactory<CropperOptions, CropperResult>(CropperModal);

/** Lets the user cut a square out of a picture. */
export const showCropperModal = (options: CropperOptions): Promise<CropperResult> => open(options);
