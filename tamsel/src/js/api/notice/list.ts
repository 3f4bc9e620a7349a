import { endpoints, get } from '../endpoints';

export default endpoints({
  get: get('notice/list'),
});
