import { endpoints } from '../endpoints';

export default endpoints({
  bind: 'enterpriseMail/account/bind',
  get: 'enterpriseMail/account/get',
  unbind: 'enterpriseMail/account/unbind',
});
