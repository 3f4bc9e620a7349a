import { useEffect, useState } from 'react';
import { local } from '../../shared/page/storage';

/**
 * Whether a bar above the list is shown. Until that is known, the last time's answer counts, so
 * that the list doesn't move under the pointer right after the start.
 */
export function useKeptPlace(name: string, isThere: boolean | undefined): boolean {
  const [wasThere] = useState(() => local.get(name) === true);
  useEffect(() => {
    if (isThere !== undefined) local.set(name, isThere);
  }, [name, isThere]);
  return isThere ?? wasThere;
}
