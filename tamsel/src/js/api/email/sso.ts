import { endpoints } from '../endpoints';

export default endpoints({
  get: 'enterpriseMail/sso',
});
