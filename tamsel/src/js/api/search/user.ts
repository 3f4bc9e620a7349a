import { endpoints } from '../endpoints';

export default endpoints({
  get: 'search/user',
  // In all clouds.
  getCloud: 'cloud/search/alluser',
});
