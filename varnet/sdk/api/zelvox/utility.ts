import { anyone, type Group } from '../types';

export const utility: Group = {
  /** Only phones do this. */
  goUrl: anyone(() => {}),
};
