import { endpoints } from '../endpoints';

export default endpoints({
  getList: 'im/worktable/appList',
  getInfo: 'im/worktable/getAppInfo',
  setNewsRead: 'im/worktable/setNewsRead',
  getWorkbenchConfig: 'corpconfig/getappdata',
});
