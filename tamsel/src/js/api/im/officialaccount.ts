import { endpoints, get } from '../endpoints';

export default endpoints({
  list: get('im/officialaccount/list'),
  send: 'im/officialaccount/post',
  detail: get('im/officialaccount/get'),
  update: 'im/officialaccount/update',
  getinfo: 'im/officialaccount/getinfo',
  updateinfo: 'im/officialaccount/updateinfo',
});
