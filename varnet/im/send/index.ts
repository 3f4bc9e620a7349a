import ondrel from 'ondrel';
import { Latest } from '../../shared/answers/latest';
import { packConfig } from '../../shared/app-config';
import { loginText } from '../../shared/page';
import { getFileExt, getImgFileInfo, isImgFile } from '../../shared/shared-utils';
import type { MessageBody, QuoteDraft } from '../../shared/types';
import type { Rec } from '../../shared/values/read';
import { store } from '../store';
import { echo, isStranger } from './echo';
import { sendInLine } from './line';
import type { FileRequest, Resend, SendRequest } from './types';
import { lacksFile, uploadMixedImages, uploadSingleFile } from './uploads';

export { cumulationTimer } from './duration';
export { showNewest } from './echo';
export type { FileRequest, Resend, SendRequest } from './types';

const users = new Latest(() => loginText('uid'));

/**
 * Sends a message that already stands in the conversation, for the first time or again, after
 * uploading its files. Answers what the server said, or undefined after a failed upload.
 */
export async function sendMsg(resend: Resend): Promise<Rec | undefined> {
  const { sessionId, serverId, clientId, file, isMixed } = resend;
  const { isTakenBack, mergeMsgInfo, sendMessage } = store.action.message;
  const counts = users.join();
  // During an upload the user may remove the conversation from his list. That takes nothing back.
  const conversation = store.state.session.sessionInfo.get(sessionId);
  const send = async (msg?: MessageBody) => {
    if (!counts() || isTakenBack(serverId) || lacksFile(serverId)) return undefined;
    mergeMsgInfo(serverId, { uploadError: false, uploadLoading: false });
    return sendMessage({ sessionId, serverId, clientId, conversation, msg });
  };
  if (!file && !isMixed) return send();
  mergeMsgInfo(serverId, { uploadError: false, uploadLoading: true });
  const upload = file
    ? uploadSingleFile(sessionId, serverId, file)
    : uploadMixedImages(sessionId, serverId);
  // A text with a picture mustn't wait for a film.
  return sendInLine(file ? `files ${sessionId}` : `texts ${sessionId}`, upload, send);
}

/**
 * Shows a message in its conversation before this function returns, and sends it. Answers what the server
 * said; null when nothing goes there, and nothing after a failed upload. Nobody has to wait for the answer:
 * the message itself shows how it went.
 */
export async function sendMessages(request: SendRequest): Promise<Rec | null | undefined> {
  const { sessionId, messageType, value, quote, notToServer } = request;
  if (messageType === ondrel.MESSAGE_TYPE_IMG && isPicture(value)) {
    const { file, width, height } = value;
    return sendFileMessages(file, { sessionId, width: width || undefined, height }, quote);
  }
  const id = echo(request);
  if (!id) request.onRefused?.();
  if (!id || notToServer) return null;
  if (isStranger(sessionId)) {
    const failed = { sendError: true, sendLoading: false, uploadLoading: false };
    store.action.message.mergeMsgInfo(id, failed);
    void sendLocalTips(sessionId);
    return null;
  }
  const isMixed = messageType === ondrel.MESSAGE_TYPE_MIXED;
  return sendMsg({ sessionId, serverId: id, clientId: id, file: request.file, isMixed });
}

/** Sends a file, as a picture where it is one. */
export async function sendFileMessages(
  file: File,
  { sessionId, width, height = 0, data_no_landing = false, isLate }: FileRequest,
  quote?: QuoteDraft,
): Promise<Rec | null | undefined> {
  const { name, size } = file;
  if (!packConfig.main.sliceUpload) Object.assign(file, { slice_forbid: true });
  const isImage = isImgFile(name);
  const known = width === undefined ? undefined : { width, height };
  const pixels = isImage && (known ?? (await sizeOf(file)));
  return sendMessages({
    sessionId,
    file,
    isLate,
    quote,
    messageType: isImage ? ondrel.MESSAGE_TYPE_IMG : ondrel.MESSAGE_TYPE_FILE,
    value: { ext: getFileExt(name) ?? '', name, size, ...pixels, data_no_landing, md5: '' },
  });
}

/** Tells something in the conversation that only this client shows. */
export const sendLocalTips = (sessionId: string, value: Rec = {}): Promise<unknown> =>
  sendMessages({
    sessionId,
    messageType: ondrel.MESSAGE_TYPE_TIPS,
    notToServer: true,
    value: { event: 'notFriend', ...value },
  });

interface Picture {
  file: File;
  width?: number;
  height?: number;
}

const isPicture = (value: unknown): value is Picture =>
  typeof value === 'object' && value !== null && 'file' in value && value.file instanceof File;

/** Pixels of a picture. */
export async function sizeOf(file: File): Promise<{ width: number; height: number }> {
  const { width = 0, height = 0 } = await getImgFileInfo(file);
  return { width, height };
}
