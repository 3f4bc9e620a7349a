import { endpoints } from '../endpoints';

export default endpoints({
  createTask: 'task/create',
});
