import { sum } from 'lodash-es';
import { isResSuccess, reasonOf } from '../../shared/answers/answer';
import { getText } from '../../shared/lang';
import { dt2cliendDt } from '../../shared/messages';
import { mainAction } from '../../shared/page';
import type { ClientItem, MessageBody, MessageRecord } from '../../shared/types';
import { type Rec, record, text } from '../../shared/values/read';
import { toast } from '../../shared/widgets/toast';
import { store } from '../store';
import { addAbortHandler, delAbortHandler, runAbortHandlers } from './abort-handlers';
import { showNewest } from './echo';

declare global {
  interface Window {
    /** Makes every upload fail. */
    _wvq_upload_err?: boolean;
  }
}

window._wvq_upload_err = false;

const TOAST_SECONDS = 3;
const ABORTED = '-9';
/** Items that are nothing without their file. */
const UPLOADED = ['img', 'file'];

/** Shares from 0 to 1. */
interface Progress {
  progress: number;
  readProgress: number;
}

interface Uploaded {
  fid?: string;
  md5?: string;
  url?: string;
}

const percent = (share: number): number => share * 100;

async function uploadMessageFile(
  msgId: string,
  file: File,
  onProgress: (progress: Progress) => void,
  index = 0,
): Promise<Uploaded> {
  const upload = mainAction()?.file.sendFile({ file, onProgress });
  addAbortHandler(msgId, index, () => upload?.abort());
  const answer: Rec = (await upload) ?? {};
  delAbortHandler(msgId, index);
  const fid = text(answer.fid) || undefined;
  if (!fid && !isResSuccess(answer, ABORTED)) {
    const failed = getText('messagePage.send.uploadFailed', '图片上传失败。') + file.name;
    toast.error({ content: reasonOf(answer) || failed, duration: TOAST_SECONDS });
  }
  if (window._wvq_upload_err) return {};
  return { fid, md5: text(answer.md5), url: text(answer.url) };
}

/** Writes the result of an upload into its message, unless that has gone with its conversation. */
function end(sessionId: string, id: string, isDone: boolean, fields: Partial<MessageRecord>): void {
  if (!store.state.message.messageInfo.has(id)) return;
  store.action.message.mergeMsgInfo(id, {
    ...fields,
    uploadError: !isDone,
    // It may have to wait for others before it goes out, and exists only here until then.
    uploadLoading: isDone,
    progressBar: isDone ? 100 : 0,
  });
  showNewest(sessionId, true);
}

/** The message with its file's place on the server. */
function withFile(msg: MessageBody, { fid: mid, md5 }: Uploaded): MessageBody {
  const { client_dt, dt } = msg;
  const fields = { mid, md5 };
  const [item, ...items] = client_dt ?? [];
  const [wire, ...wires] = dt ?? [];
  const key = ['img', 'file'].find((name) => wire?.[name]);
  return {
    ...msg,
    ...(item && { client_dt: [{ ...item, ...fields }, ...items] }),
    ...(wire && key && { dt: [{ ...wire, [key]: { ...record(wire[key]), ...fields } }, ...wires] }),
  };
}

/** Uploads the file of a message. Answers the message to send once it is on the server. */
export async function uploadSingleFile(
  sessionId: string,
  id: string,
  file: File,
): Promise<MessageBody | undefined> {
  const { mergeMsgInfo } = store.action.message;
  const written = store.state.message.messageInfo.get(id)?.msg;
  // It will carry the organisation's rules, which may have changed while the line was broken.
  const endView = mainAction()?.renewals.show('organisation');
  const uploaded = await uploadMessageFile(id, file, ({ progress, readProgress }) =>
    mergeMsgInfo(id, { progressBar: percent(progress), readProgress: percent(readProgress) }),
  );
  // A picture carries none.
  if (written?.client_dt?.[0]?.key === 'file') await mainAction()?.renewals.inTime('organisation');
  endView?.();
  const isDone = Boolean(uploaded.fid);
  const msg = isDone && written ? withFile(written, uploaded) : undefined;
  end(sessionId, id, isDone, {
    url: uploaded.url,
    // Kept for the next try.
    file: isDone ? undefined : file,
    ...(msg && { msg }),
  });
  return msg;
}

/**
 * Uploads the pictures within a text, all at once. What has arrived isn't sent again by the next try. Answers the
 * message to send once all are on the server.
 */
export async function uploadMixedImages(
  sessionId: string,
  id: string,
): Promise<MessageBody | undefined> {
  const written = store.state.message.messageInfo.get(id)?.msg;
  const { client_dt, dt } = written ?? {};
  const items = client_dt ?? dt2cliendDt(dt);
  const pictures = items.flatMap((item) => {
    const file = item?.file;
    return file instanceof File ? [{ item, file }] : [];
  });
  if (pictures.length === 0) return written;

  const shares = pictures.map((): Progress => ({ progress: 0, readProgress: 0 }));
  const total = (name: keyof Progress) =>
    percent(sum(shares.map((one) => one[name]))) / shares.length;
  const sent = new Map<ClientItem | undefined, ClientItem>();
  const upload = async ({ item, file }: (typeof pictures)[number], index: number) => {
    const report = ({ progress, readProgress }: Progress) => {
      shares[index] = { progress, readProgress };
      store.action.message.mergeMsgInfo(id, {
        progressBar: total('progress'),
        readProgress: total('readProgress'),
      });
    };
    const { fid: mid, md5, url } = await uploadMessageFile(id, file, report, index);
    // The message can't be sent without this picture, so the other uploads end too.
    if (!mid) return runAbortHandlers(id);
    const { file: _, ...fields } = record(item);
    sent.set(item, { ...fields, key: 'img', mid, md5, url });
  };
  await Promise.all(pictures.map(upload));

  const isDone = sent.size === pictures.length;
  const msg = { ...written, client_dt: items.map((item) => sent.get(item) ?? item) };
  end(sessionId, id, isDone, { msg });
  return isDone ? msg : undefined;
}

/**
 * Whether a message's file is gone: large files don't survive a crash of the page. If so, marks the
 * message as failed and asks the user to pick the file again.
 */
export function lacksFile(id: string): boolean {
  const items = store.state.message.messageInfo.get(id)?.msg.client_dt ?? [];
  const isLacking = items.some((item) => item && UPLOADED.includes(item.key) && !item.mid);
  if (!isLacking) return false;
  const content = getText('messagePage.send.fileGone', '文件已被移动或删除，请重新选择后发送。');
  toast.error({ content, duration: TOAST_SECONDS });
  const failed = { uploadError: true, uploadLoading: false, sendLoading: false, sendError: false };
  store.action.message.mergeMsgInfo(id, failed);
  return true;
}
