import { endpoints } from '../endpoints';

export default endpoints({
  get: 'corpmanage/getdeptinfo',
  create: 'corpmanage/createdept',
  remove: 'corpmanage/removedept',
  move: 'corpmanage/movedept',
  list: 'corpmanage/getdeptlist',
  update: 'corpmanage/updatedept',
});
