import { isResSuccess } from '../../../shared/answers/answer';
import { mainIo } from '../../../shared/page';
import { anyone, type Group, organisation } from '../types';

/** What an app's own server needs to know the user. */
const permission: Group = {
  requestAuthCode: organisation(async () => {
    const answer = await mainIo()?.open.GoGetAuthCode();
    return answer && isResSuccess(answer) ? { code: answer.code } : { _code: -1, res: answer };
  }),

  isSupportOpenH5AppProtocol: anyone(() => true),
};

export const runtime = { permission };
