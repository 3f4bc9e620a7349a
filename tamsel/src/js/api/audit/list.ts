import { endpoints } from '../endpoints';

export default endpoints({
  getCorp: 'audit/corp/list',
  getUser: 'audit/user/list',
  getUserV2: 'v2/audit/user/list',
  // One page at a time.
  getUserV1: 'audit/user/pageList',
  getUserDel: 'audit/user/delList',
  getGroup: 'audit/group/list',
  getUserConversation: 'audit/conversation/list',
  getMsg: 'audit/msg/list',
  getWorkCircle: 'audit/moments/list',
  removeWorkCircle: 'audit/moments/remove',
  removeMsg: 'audit/msg/remove',
});
