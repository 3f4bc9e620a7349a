import { endpoints } from '../endpoints';

export default endpoints({
  list: 'v1/meetingroom/list',
  remove: 'v1/meetingroom/remove',
  create: 'v1/meetingroom/create',
  edit: 'v1/meetingroom/edit',
  avatarUpload: 'v1/meetingroom/avatar/upload',
});
