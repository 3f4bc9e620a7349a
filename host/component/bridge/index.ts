import type { MainLogic } from '../../types';
import { hostRequests } from './requests';

/** Every operation by its name. A family of operations is a file here and a line below. */
export function createBridge(main: MainLogic) {
  return {
    ...hostRequests(main),
  };
}

export type Bridge = ReturnType<typeof createBridge>;
