import { endpoints } from '../endpoints';

export default endpoints({
  signin: 'corpmanage/userlogin',
  signout: 'corpmanage/userlogout',
  refresh: 'corpmanage/refreshtoken',
  tokenSignin: 'corpmanage/tokenlogin',
  masterAdmin: 'corpmanage/masteradminlogin',
});
