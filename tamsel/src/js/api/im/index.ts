import login from './login';
import officialaccount from './officialaccount';
import user from './user';
import workportal from './workportal';

export default { login, user, workportal, officialaccount };
