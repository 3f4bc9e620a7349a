/*
 * Turns an item into the words, kind and size that its row shows. The first case that fits wins,
 * so the order matters: refused, still being read, packing failed, packing, packed, and last a
 * plain file, with or without bytes.
 */
import { hasMacKeys } from '../../../../shared/host/mac-keys';
import zxFuns from '../../../../shared/host/zx-funs';
import { getText } from '../../../../shared/lang';
import { unreadable } from '../folders';
import { type IntakeItem, isEntry, isFolder, isPath } from '../items';
import { isPacked } from '../to-send';
import { NOT_STARTED } from '../zip';

interface State {
  text?: string;
  kind?: 'busy' | 'ok' | 'err';
  /** The whole text, for rows that have no room for it. */
  hint?: string;
  /** Bytes, once they are known. */
  size?: number;
}

const fromNowhere = (): string => getText('sendFile.fromNowhere', '不支持读取此来源文件');

/** On the desktop, a second try can't read a file without a path. */
const liesNowhere = (item: IntakeItem): boolean =>
  zxFuns.isDesktop && !('path' in item && item.path);

const notStarted = (): string =>
  getText('sendFile.zipNotStarted', '压缩失败，请 $0+R 刷新重试。', [
    hasMacKeys() ? 'Command' : 'Ctrl',
  ]);

/** What a row says beside the name. */
export function stateOf(item: IntakeItem): State {
  // Entries have no size, and paths have 0 until they are read.
  const known = 'size' in item ? item.size : undefined;
  if ('sizeErr' in item && item.sizeErr) {
    const { sizeErr } = item;
    // A refusal without a known size, for an item without a path on the desktop, is shown as an
    // unsupported source; the hint keeps the real reason.
    const isVague = !known && liesNowhere(item) && !sizeErr.includes(unreadable());
    return { kind: 'err', text: isVague ? fromNowhere() : sizeErr, hint: sizeErr };
  }
  // Must come before the sizes are looked at: a path's 0 would otherwise be reported as an empty
  // file.
  if (isEntry(item) || isPath(item) || (isFolder(item) && item.needSumDirSize)) {
    return { kind: 'busy', text: getText('sendFile.summing', '正在计算大小...') };
  }
  const size = known ?? 0;
  if (isFolder(item) && item.zipErr) {
    const failed = getText(
      'sendFile.zipFailed',
      '打包失败：部分文件无法读取，可能被其他软件占用或没有读取权限。',
    );
    const reason = getText('sendFile.zipReason', '具体异常信息：');
    const text = item.zipErr === NOT_STARTED ? notStarted() : failed;
    return { size, kind: 'err', text, hint: `${failed}\n${reason}${item.zipErr}` };
  }
  if (isFolder(item) && item.zipIng) {
    // Two decimals, so 50 reads "50.00".
    const percent = (item.zipPercent ?? 0).toFixed(2);
    const text = getText('sendFile.zipping', '正在打包成压缩包({text}%)...', { text: percent });
    return { size, kind: 'busy', text };
  }
  if (isPacked(item)) return { size, kind: 'ok', text: getText('sendFile.zipped', '打包成功') };
  if (size > 0) return { size };
  // No bytes are left here: either the source can't be read, or the file is empty.
  const text = liesNowhere(item) ? fromNowhere() : getText('sendFile.empty', '不能发送空文件');
  return { size, kind: 'err', text };
}
