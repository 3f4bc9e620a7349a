import { endpoints } from '../endpoints';

export default endpoints({
  struct: 'task/struct',
});
