import { useEffect, useState } from 'react';
import { local } from '../../shared/page/storage';

/**
 * Whether a bar above the list is there. Until that is known, its place is kept if it was there the last
 * time: otherwise the list would move under the pointer a moment after the start.
 */
export function useKeptPlace(name: string, isThere: boolean | undefined): boolean {
  const [wasThere] = useState(() => local.get(name) === true);
  useEffect(() => {
    if (isThere !== undefined) local.set(name, isThere);
  }, [name, isThere]);
  return isThere ?? wasThere;
}
