import { endpoints } from '../endpoints';

export default endpoints({
  get: 'search/dept',
});
