import { endpoints } from '../endpoints';

export default endpoints({
  signin: 'audit/login',
  editpassword: 'audit/resetpwd',
});
