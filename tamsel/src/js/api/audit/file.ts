import { endpoints } from '../endpoints';

export default endpoints({
  get: 'audit/file',
});
