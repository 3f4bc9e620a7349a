import account from './account';
import config from './config';
import sso from './sso';

export default { config, account, sso };
