import { endpoints } from '../endpoints';

export default endpoints({
  get: 'search/group',
  users: 'search/group/members',
});
