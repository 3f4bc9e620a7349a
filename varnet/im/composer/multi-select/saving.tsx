import { uniqBy } from 'lodash-es';
import zxFuns from '../../../shared/host/zx-funs';
import { getText } from '../../../shared/lang';
import { allItems, kindOf, kinds } from '../../../shared/messages';
import { bus, loginText, mainState } from '../../../shared/page';
import type { MessageBody } from '../../../shared/types';
import { number, record, text } from '../../../shared/values/read';
import { confirmDialog } from '../../../shared/widgets/dialogs';
import { toast } from '../../../shared/widgets/toast';
import { typeOf } from './chosen';

declare global {
  interface Window {
    /** Tell in the console how far a batch of files is: at the end of each, and of the last one. */
    _wvq_muti_down_step_log?: unknown;
    _wvq_muti_down_done_log?: unknown;
  }
}

window._wvq_muti_down_step_log ??= 0;
window._wvq_muti_down_done_log ??= 0;

const TOAST_SECONDS = 5;

interface SentFile {
  fid: string;
  /** Bytes; 0 when nobody knows them. */
  size: number;
}

interface Files {
  files: SentFile[];
  /** Something among the messages can't be saved. */
  isPartial: boolean;
}

const NOTHING: Files = { files: [], isPartial: true };

const join = (parts: Files[]): Files => ({
  files: uniqBy(
    parts.flatMap(({ files }) => files),
    'fid',
  ),
  isPartial: parts.some(({ isPartial }) => isPartial),
});

const found = (items: unknown[]): Files => ({
  files: items.flatMap((item) => {
    const { mid, size } = record(item);
    const fid = text(mid);
    return fid ? { fid, size: number(size) } : [];
  }),
  isPartial: false,
});

function filesIn(msg: MessageBody): Files {
  const type = typeOf({ msg });
  const { multiSaveMixed, multiSaveCombine } = mainState()?.mainInfo ?? {};
  if (kindOf(type).isFile) return found([allItems(msg)[0]]);
  if (type === kinds.mixed.type && multiSaveMixed) {
    return found(kinds.mixed.read(msg).map((part) => ('image' in part ? part.image : undefined)));
  }
  if (type === kinds.mergedRecord.type && multiSaveCombine) {
    return join(kinds.mergedRecord.read(msg).msgs.map(filesIn));
  }
  return NOTHING;
}

/** The files of messages, each once. */
const filesOf = (bodies: readonly MessageBody[]): Files => join(bodies.map(filesIn));

function tellSaved(folder: string): void {
  const content = (
    <>
      {getText('multiSelect.saved', '批量保存完毕。')}{' '}
      <button
        type="button"
        className="panel-link-default"
        onClick={() => void zxFuns.openFile(folder)}
      >
        {getText('multiSelect.openFolder', '打开文件夹')}
      </button>
    </>
  );
  toast.success({ content, duration: TOAST_SECONDS, closable: true });
}

/** Tells when all are there. Whatever is interrupted has its own notice. */
function startAll(files: readonly SentFile[], folder: string): void {
  const tid = String(Date.now());
  const states = new Map<string, string>();
  const onEnd = (fid: string, state: string): void => {
    states.set(fid, state);
    const ends = [...states.values()];
    const isOver = ends.length === files.length;
    if (window._wvq_muti_down_step_log) console.log(tid, [...states]);
    if (window._wvq_muti_down_done_log && isOver) console.log(tid, [...states]);
    if (isOver && !ends.includes('interrupted') && ends.includes('completed')) tellSaved(folder);
  };
  for (const { fid, size } of files) {
    bus()?.once(`download_done_${tid}_${fid}`, ({ state }) => onEnd(fid, state));
    // The ids come with messages: none of them may add a parameter.
    const params = new URLSearchParams({
      fid,
      uid: loginText('uid'),
      tid,
      path: folder,
      size: String(size),
    });
    void zxFuns.downloadURL(`${loginText('imgUrlPrefix')}${encodeURIComponent(fid)}#${params}`);
  }
}

/** Saves the files of messages into a folder that the user chooses. Answers whether it has begun. */
export async function saveFiles(bodies: readonly MessageBody[]): Promise<boolean> {
  const { files, isPartial } = filesOf(bodies);
  if (isPartial || files.length === 0) {
    await confirmDialog({
      title: getText('multiSelect.onlyFilesTitle', '选择的消息中包含不可保存的类型'),
      content: getText(
        'multiSelect.onlyFiles',
        '只能保存图片/视频/文件到电脑，其他类型的消息将不被保存。',
      ),
      btnType: 'enter',
    });
  }
  const folder = files.length > 0 && (await zxFuns.choosePath());
  if (!folder) return false;
  startAll(files, folder);
  return true;
}
