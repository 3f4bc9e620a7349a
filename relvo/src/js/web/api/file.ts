import { decoratorTool, uploadTool } from '../../helpers/decorator-tool';
import { Socket } from '../data-handle/main';
import {
  audioToText,
  audioToText2,
  getFile,
  getFilePreview,
  getImgUrl,
  imageOcr,
} from '../fetch/file';
import { type Progress, type UploadData, upFile } from '../fetch/up-file';

const go = decoratorTool('file');

type Upload = UploadData & { onProgress?: (progress: Progress) => void };

/** Files: upload, addresses, and the words in sound and pictures. */
export class File extends Socket {
  readonly GoUpFile = uploadTool('file')('GoUpFile', ({ onProgress, ...data }: Upload) =>
    upFile(data, onProgress),
  );
  readonly GoGetFile = go('GoGetFile', getFile);
  readonly GoAudioToText = go('GoAudioToText', audioToText);
  readonly GoAudioToText2 = go('GoAudioToText2', audioToText2);
  readonly GoImageOcr = go('GoImageOcr', imageOcr);
  readonly GoGetImg = go('GoGetImg', getImgUrl);
  readonly GoGetFilePreview = go('GoGetFilePreview', getFilePreview);
}
