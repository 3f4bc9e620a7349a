import { endpoints } from '../endpoints';

export default endpoints({
  get: 'corpmanage/getappdata',
  update: 'corpmanage/updateappdata',
});
