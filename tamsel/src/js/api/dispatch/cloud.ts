import { endpoints } from '../endpoints';

/** The clouds of a cluster. */
export default endpoints({
  addcloud: 'cloud/cloud/add',
  cloudinfo: 'cloud/cloud/info',
  list: 'cloud/cloud/list',
  remove: 'cloud/cloud/remove',
  disconnect: 'cloud/cloud/disconnect',
  connect: 'cloud/cloud/connect',
  order: 'cloud/cloud/order',
  deptInfo: 'cloud/dept/info',
  userlist: 'cloud/user/list',
  deptlist: 'cloud/dept/list',
});
