import { mainAction } from '../../../shared/page';
import { anyone, type Group, organisation } from '../types';

/** The first three are the container's: without one there is nothing to close or to load again. */
export const navigation: Group = {
  close: anyone(() => {}),
  reload: anyone(() => {}),
  restart: anyone(() => {}, { opens: 'window' }),
  reloadCloudNavs: organisation(() => void mainAction()?.mainInfo.reloadCloudNavs()),
};
