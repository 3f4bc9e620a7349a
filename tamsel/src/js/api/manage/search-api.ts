import { endpoints } from '../endpoints';

export default endpoints({
  getUserList: 'corpmanage/corpmanagesearch',
});
