import { debounce } from 'lodash-es';
import { useEffect, useRef, useState } from 'react';

/** Runs the newest `act` once nobody has asked for it for so long; never after the component has gone. */
export function useLater<Args extends unknown[]>(act: (...args: Args) => void, ms: number) {
  const newest = useRef(act);
  useEffect(() => {
    newest.current = act;
  });
  const [later] = useState(() => debounce((...args: Args) => newest.current(...args), ms));
  useEffect(() => later.cancel, [later]);
  return later;
}
