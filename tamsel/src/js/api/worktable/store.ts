import { endpoints } from '../endpoints';

export default endpoints({
  getList: 'v2/im/worktable/applist',
  getStoreList: 'v2/im/worktable/appshop',
  Addapp: 'v2/im/worktable/appadd',
  Delapp: 'v2/im/worktable/appdel',
});
