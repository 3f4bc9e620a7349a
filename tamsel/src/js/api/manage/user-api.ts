import { endpoints } from '../endpoints';

export default endpoints({
  create: 'corpmanage/createuser',
  update: 'corpmanage/updateuser',
  get: 'corpmanage/getuserinfo',
  move: 'corpmanage/moveuser',
  remove: 'corpmanage/removeuser',
  disable: 'corpmanage/disableuser',
  list: 'corpmanage/getuserlist',
  setprivacy: 'corpmanage/cloudrule/set',
  getprivacy: 'corpmanage/cloudrule/get',
  stoplist: 'corpmanage/getdisableduserlist',
  pwd: 'corpmanage/updateuserpwd',
  verifypwd: 'corpmanage/checkuserpwd',
  moveuserdept: 'corpmanage/moveuserdept',
  updateSeniorExecutiveWhiteList: 'corpmanage/seniorExecutive/whiteList/update',
  listSeniorExecutive: 'corpmanage/seniorExecutive/list',
  createSeniorExecutive: 'corpmanage/seniorExecutive/create',
  removeSeniorExecutive: 'corpmanage/seniorExecutive/remove',
});
