/*
 * These menu entries deal with what a message carries: the words of a voice message, a file to
 * save, open or copy to the drive, a picture to keep as a sticker. Most hang on `file` of the
 * Subject, and opening also needs its `savePath`, which exists once a download is complete. Both
 * ways of opening are built by `onDisk`, so they handle a file that has gone in the same way.
 */
import settings from '../../../../../settings.json';
import { hasMacKeys } from '../../../../shared/host/mac-keys';
import { hasGone, openSaved } from '../../../../shared/host/saved-file';
import zxFuns from '../../../../shared/host/zx-funs';
import { getText } from '../../../../shared/lang';
import { kinds } from '../../../../shared/messages';
import { loginText, mainAction, mainState } from '../../../../shared/page';
import { requestTip } from '../../../../shared/widgets/request-tip';
import { store } from '../../../store';
import { sizeOf } from '../file';
import { saveItem } from '../save';
import { stickerOf } from '../sticker';
import type { Entry, Subject } from '../subject';

const MOST_IN_DRIVE = 500 * 1024 * 1024;
/** Organisations whose members may copy files to their cloud drive. */
const driveOrgIds: readonly string[] = settings.driveOrgIds;

/**
 * Undefined for all kinds but voice, so callers must supply a fallback before they use it as a
 * key.
 */
const voiceOf = ({ data, type }: Subject): string | undefined =>
  type === kinds.voice.type ? kinds.voice.read(data.msg).mid : undefined;

/**
 * Words that are still loading count as present. The entry then already reads as the one that
 * hides them, and a second click doesn't ask for them again.
 */
const hasWords = ({ data: { audio2txt } }: Subject): boolean =>
  Boolean(audio2txt?.text) || audio2txt?.state === 'loading';

/**
 * Uses the same test as the title of the entry, so that a click does what the title says.
 */
function switchWords(subject: Subject): void {
  const { setAudioTxtState, audioToText2 } = store.action.message;
  const id = subject.data.serverId ?? '';
  if (hasWords(subject)) setAudioTxtState(id, '');
  else void audioToText2(id, voiceOf(subject) ?? '');
}

function toDrive({ data, file }: Subject): void {
  // Exactly 524,288,000 bytes still pass, one more is refused. The check comes before the request,
  // so nothing is sent for a file that is too large.
  if (sizeOf(data.msg) > MOST_IN_DRIVE) {
    const errMsg = getText('messageMenu.tooLarge', '文件太大，无法转存。');
    requestTip.show({ errMsg, errStatus: 'error' });
    return;
  }
  const request = { fid: file?.fid ?? '', fuid: loginText('uid') };
  void store.action.message.transFile2Korrin(request);
}

/** Opens a file on the disk. If the user has moved it away, he is told to download it again. */
const onDisk =
  (open: (path: string, shownName?: string) => Promise<unknown>) =>
  async ({ file, type, data }: Subject): Promise<void> => {
    const shownName = type === kinds.file.type ? kinds.file.read(data.msg).name : undefined;
    // `hasGone` gets the opening itself as a callback, with the shown name bound to it. Without a
    // `savePath` the expression is falsy and the function ends with neither an opening nor a tip.
    const isGone =
      file?.savePath && (await hasGone(file.savePath, (path) => open(path, shownName)));
    if (!isGone) return;
    mainAction()?.file.deleteDownloadInfo(file.fid);
    const errMsg = getText('messageMenu.fileGone', '未能在本地找到目标文件，请重新下载。');
    requestTip.show({ errMsg, errStatus: 'warning' });
  };

export const files: readonly Entry[] = [
  {
    key: 'audio2txt',
    // The lookup result itself serves as the answer: a voice message gets the entry once
    // `fileInfo` holds something under its mid.
    isOffered: (subject) => mainState()?.file.fileInfo.get(voiceOf(subject) ?? ''),
    title: (subject) =>
      hasWords(subject)
        ? getText('messageMenu.hideWords', '收起文字')
        : getText('messagePageNav.audio2txt', '转文字'),
    run: switchWords,
  },
  { key: 'save', isOffered: ({ file }) => file, items: saveItem },
  {
    key: 'tokorrin',
    isOffered: ({ file }) => file && driveOrgIds.includes(loginText('cid')),
    run: toDrive,
  },
  {
    key: 'addFavoriteEmoji',
    isOffered: stickerOf,
    title: () => getText('messageMenu.toStickers', '添加到表情'),
    run(subject) {
      // Worked out again on the click, because `run` receives the Subject and not what `isOffered`
      // has found.
      const sticker = stickerOf(subject);
      if (sticker) void store.action.emo.addFavoriteEmoji(sticker);
    },
  },
  { key: 'openfile', isOffered: ({ file }) => file?.savePath, run: onDisk(openSaved) },
  {
    key: 'openfinder',
    // `fileOf` leaves `savePath` out while a download is under way, so with 2 of 5 bytes received
    // neither this entry nor `openfile` appears.
    isOffered: ({ file }) => file?.savePath,
    title: () =>
      hasMacKeys()
        ? getText('messagePageNav.openfinder', '在访达中显示')
        : getText('messageMenu.openFolder', '打开文件所在位置'),
    run: onDisk(zxFuns.showFileInFolder),
  },
];
