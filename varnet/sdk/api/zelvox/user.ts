import { companyConfig, loginText, mainState } from '../../../shared/page';
import { list, record } from '../../../shared/values/read';
import { isWhiteListDomain, refused } from '../../trust';
import { checked, type Group } from '../types';

export const user: Group = {
  getInfo: checked((_data, other) => {
    if (!isWhiteListDomain(other)) return refused('zelvox.user.getInfo', other);
    const groups = list(mainState()?.loginInfo.loginInfo.get('groupInfo'));
    return {
      uid: loginText('uid'),
      token: loginText('token'),
      name: loginText('name'),
      cids: groups.map((one) => record(one).cid),
      addr_conf: record(companyConfig()).corp_conf,
    };
  }),
};
