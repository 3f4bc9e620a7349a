import { endpoints } from '../endpoints';

export default endpoints({
  resetpwdemail: 'im/user/resetpwd',
});
