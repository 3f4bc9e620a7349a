import { holdEsc } from 'component-kit/esc';
import { useStable } from 'component-kit/use-stable';
import { useEffect } from 'react';
import { mainAction } from '../shared/page';

/** For observers: Esc ends what they show, as long as the user is at the messages. */
export function useEscHere(close: () => void, name: string): void {
  const isHere = mainAction()?.mainInfo.currNavIsMsg() === true;
  const end = useStable(close);
  useEffect(() => (isHere ? holdEsc(end, name) : undefined), [isHere, end, name]);
}
