import { endpoints } from '../endpoints';

export default endpoints({
  getList: 'audit/emoji/list',
});
