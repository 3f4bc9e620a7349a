import { decoratorTool } from '../../helpers/decorator-tool';
import type { CallHandle, Rec } from '../../types';
import { Socket } from '../data-handle/main';
import { getAppList, getAppListV2, getAppSsoUrl } from '../fetch/workbench';

const go = decoratorTool('workbench');

/** The call with a callback, which gets the answer as the server gave it. */
const telling =
  <Data>(call: (data?: Data) => CallHandle) =>
  async (data?: Data, callback?: (answer: Rec) => void): Promise<Rec> => {
    const answer = await call(data);
    if (typeof callback === 'function') callback(answer);
    return answer;
  };

/** The apps of the workbench. */
export class Workbench extends Socket {
  readonly GoGetAppList = go('GoGetAppList', telling(getAppList));
  readonly GoGetAppListV2 = go('GoGetAppListV2', getAppListV2);
  readonly GoGetAppSsoUrl = go('GoGetAppSsoUrl', telling(getAppSsoUrl));
}
