import { endpoints, get } from '../endpoints';

export default endpoints({
  getAppUrl: { ...get('v1/sso/sign_in'), addrType: 'open' },
  getUserInfo: 'v1/getUserInfo',
});
