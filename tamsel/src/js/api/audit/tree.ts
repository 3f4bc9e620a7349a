import { endpoints } from '../endpoints';

export default endpoints({
  getDept: 'audit/struct/dept',
  getUser: 'audit/struct/user',
  search: 'audit/struct/search',
});
