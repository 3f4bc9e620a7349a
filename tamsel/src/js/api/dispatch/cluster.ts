import { endpoints } from '../endpoints';

export default endpoints({
  login: 'cloud/login',
  resetpwd: 'cloud/resetpwd',
  add: 'cloud/cluster/add',
  set: 'cloud/cluster/set',
  info: 'cloud/cluster/info',
  clusterlist: 'cloud/cluster/list',
  noticelist: 'cloud/notice/list',
  read: 'cloud/notice/read',
  count: 'cloud/notice/count',
  // With all its organisations.
  clusterTree: 'cloud/cluster/detail',
});
