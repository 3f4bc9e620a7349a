import { endpoints } from '../endpoints';

export default endpoints({
  save: 'enterpriseMail/config/save',
  get: 'enterpriseMail/config/get',
});
