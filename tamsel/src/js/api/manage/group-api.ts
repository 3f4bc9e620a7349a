import { endpoints } from '../endpoints';

export default endpoints({
  getList: 'corpmanage/getgrouplist',
  del: 'corpmanage/dismisscorpgroup',
  transfer: 'corpmanage/transfergroup',
  getUserlist: 'corpmanage/getgroupuserlist',
  delMultiple: 'corpmanage/batchdismisscorpgroup',
  config: 'corpmanage/groupmanageconfig',
});
