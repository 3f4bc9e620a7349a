import { endpoints } from '../endpoints';

export default endpoints({
  detail: 'task/detail',
  update: 'task/update',
  status: 'task/status',
  record: 'task/record',
  followerAdd: 'task/follower/add',
  followerDel: 'task/follower/del',
  groupCreate: 'task/group/create',
  remind: 'task/remind',
  feedback: 'task/feedback',
  completeUsers: 'task/complete',
});
