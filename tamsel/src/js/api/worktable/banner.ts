import { endpoints } from '../endpoints';

export default endpoints({
  getList: 'im/worktable/adList',
});
