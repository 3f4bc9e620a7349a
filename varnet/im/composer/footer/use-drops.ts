import { useStable } from 'component-kit/use-stable';
import { type RefObject, useEffect, useState } from 'react';
import { mainState } from '../../../shared/page';
import {
  getEntryListByTransItems,
  type IntakeItem,
  insertImgs2MsgIpt,
  isFileCountErr,
} from '../files';

interface Targets {
  /** How many files wait to be sent already. */
  countWaiting(): number;
  /** Lets more of them wait. */
  offer(items: readonly IntakeItem[]): void;
}

const holdsFiles = ({ dataTransfer }: DragEvent): boolean =>
  dataTransfer?.types.includes('Files') ?? false;

/**
 * Files may be dropped anywhere in the window, and pasted wherever no field has the focus. Answers
 * whether some are held over it.
 */
export function useDrops(box: RefObject<HTMLElement | null>, targets: Targets): boolean {
  const [isOver, setOver] = useState(false);
  const isVisible = () => Boolean(box.current?.offsetWidth && box.current.offsetHeight);

  const drag = useStable((event: DragEvent) => {
    event.stopPropagation();
    event.preventDefault();
    const hasLeft = event.type === 'dragleave' && event.relatedTarget === null;
    setOver(!hasLeft && holdsFiles(event) && !mainState()?.mainInfo.dragMsgData);
  });

  const drop = useStable(async (event: DragEvent) => {
    setOver(false);
    if (mainState()?.mainInfo.dragMsgData || !isVisible() || !event.dataTransfer) return;
    const { items, files } = event.dataTransfer;
    // Read before the first `await`: after the event the data is gone.
    const dropped = getEntryListByTransItems([...items].filter(({ kind }) => kind === 'file'));
    if (dropped.length === 0) return;
    event.stopPropagation();
    event.preventDefault();
    const waiting = targets.countWaiting();
    if (isFileCountErr(dropped.length + waiting)) return;
    // Pictures need no reading first, and no dialog that would only flash.
    const isAdding = waiting > 0 && files.length > 1;
    if (isAdding || !(await insertImgs2MsgIpt([...files]))) targets.offer(dropped);
  });

  const paste = useStable((event: ClipboardEvent) => {
    if (isVisible()) window._msgInputCom?.pasteByEvt(event);
  });

  useEffect(() => {
    const drags = ['dragenter', 'dragover', 'dragleave'] as const;
    for (const type of drags) document.addEventListener(type, drag);
    document.addEventListener('drop', drop);
    document.addEventListener('paste', paste);
    return () => {
      for (const type of drags) document.removeEventListener(type, drag);
      document.removeEventListener('drop', drop);
      document.removeEventListener('paste', paste);
    };
  }, [drag, drop, paste]);
  return isOver;
}
