import { endpoints } from '../endpoints';

export default endpoints({
  getSensitiveDeptList: 'audit/sensitive/dept/list',
  getSensitiveDept: 'audit/graph/count',
  getSensitiveTime: 'audit/graph/trend',
});
