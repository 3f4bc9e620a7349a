import { endpoints, get } from '../endpoints';

export default endpoints({
  getList: get('notice/corp/list'),
  getDetails: get('notice/corp/get'),
});
