import { endpoints } from '../endpoints';

export default endpoints({
  taskList: 'task/list',
  search: 'task/search',
  exportTask: 'task/export/list',
});
