import { anyone, type Group } from '../types';

export const utility: Group = {
  /** Phones go somewhere. */
  goUrl: anyone(() => {}),
};
