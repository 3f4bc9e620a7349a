import { endpoints, get } from '../endpoints';

export default endpoints({
  create: 'corpmanage/setting',
  get: get('corpmanage/setting/get'),
  update: 'corpmanage/setting/update',
});
