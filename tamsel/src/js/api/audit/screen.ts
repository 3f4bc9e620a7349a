import { endpoints } from '../endpoints';

export default endpoints({
  get: 'audit/screenshot/list',
});
