/*
 * Shows a closable error of two lines, the limit and then the counts: with 8 pictures held and 3
 * more wanted, the second line says 8 inserted, 3 blocked.
 */
import { getText } from '../../../shared/lang';
import { toast } from '../../../shared/widgets/toast';

/** Tells that `adding` more pictures are too many. */
export function tellLimit(max: number, held: number, adding: number): void {
  const limit = getText('messageEditor.tooMany', '选择的文件数过多，请控制在$0个以内。', [max]);
  const counts = getText('messageEditor.tooManyHint', '编辑区已插入$0张图片，被阻止插入$1张。', [
    held,
    adding,
  ]);
  toast.error({
    content: (
      <>
        <div>{limit}</div>
        <div className="msg-rich-text-hint">{counts}</div>
      </>
    ),
    duration: 15,
    closable: true,
  });
}
