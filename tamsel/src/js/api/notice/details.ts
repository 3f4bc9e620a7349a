import { endpoints, get } from '../endpoints';

export default endpoints({
  get: get('notice/get'),
  send: 'notice/post',
  getReadUnreadUsers: get('notice/read/list'),
  setRead: 'notice/read',
});
