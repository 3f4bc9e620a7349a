import { endpoints } from '../endpoints';

export default endpoints({
  updatePic: 'corpmanage/uploadavatarad',
  get: 'corpmanage/getcorpad',
  add: 'corpmanage/createad',
  del: 'corpmanage/delad',
  update: 'corpmanage/updatead',
});
