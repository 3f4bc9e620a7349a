import { mainAction } from '../../../shared/page';
import type { Group } from '../types';

/** The first three are the container's: without one there is nothing to close or to load again. */
export const navigation: Group = {
  close() {},
  reload() {},
  restart() {},
  reloadCloudNavs() {
    void mainAction()?.mainInfo.reloadCloudNavs();
  },
};
