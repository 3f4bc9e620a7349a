import { endpoints } from '../endpoints';

/** Links with other clusters. */
export default endpoints({
  list: 'cloud/manage/list',
  info: 'cloud/manage/info',
  disconnect: 'cloud/manage/disconnect',
  action: 'cloud/manage/action',
  noticelist: 'cloud/manage/notice/list',
  count: 'cloud/manage/notice/count',
  read: 'cloud/manage/notice/read',
});
