import { isResSuccess } from '../../../shared/answers/answer';
import { getText } from '../../../shared/lang';
import { checkRefreshToken } from '../../../shared/shared-utils';
import { store } from '../../store';
import { showRemoved } from '../removed';
import type { InfoStep } from './step';

export const appInfo: InfoStep = {
  toldAt: (id) => store.state.app.appInfo.get(id)?.reqTs,

  async ask({ id }, counts) {
    const app = await store.action.app.getAppInfoBase(id);
    if (!counts() || checkRefreshToken(app)) return;
    // An app's record has no code, so an answer with the code for success brought no app.
    if (isResSuccess(app)) showRemoved(id, getText('sessionPage.appDeleted', '应用已删除'));
  },
};
