import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { getText } from '../../../shared/lang';
import { mainAction, mainState } from '../../../shared/page';

interface HeightLimit {
  /** The element that is cut short. */
  limited: RefObject<HTMLDivElement | null>;
  isFolded: boolean;
  unfold(): void;
}

/** Cuts a long message short where the user wants that. What it says later isn't measured again. */
export function useHeightLimit(): HeightLimit {
  const limited = useRef<HTMLDivElement>(null);
  const [isFolded, setFolded] = useState(() => mainState()?.mainInfo.msgHeightLimit === true);
  useLayoutEffect(() => {
    // Measuring costs a layout for each message.
    if (!mainState()?.mainInfo.msgHeightLimit) return;
    const setState = ({ detailFolded }: { detailFolded: boolean }) => setFolded(detailFolded);
    mainAction()?.mainInfo.initMsgHeightLimit({ setState }, limited.current);
  }, []);
  return { limited, isFolded, unfold: () => setFolded(false) };
}

export const Unfold = ({ onClick }: { onClick(): void }) => (
  <button type="button" className="msg-unfold panel-link-default" onClick={onClick}>
    {getText('messagePage.body.showAll', '显示全文')}
  </button>
);
