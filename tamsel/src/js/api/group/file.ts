import { endpoints } from '../endpoints';

export default endpoints(
  {
    delete: 'im/group/share/delete',
    save: 'im/group/share/save',
    add: 'im/group/share/add',
    getList: 'im/group/share/list',
  },
  'go',
);
