import { endpoints, get } from '../endpoints';

export default endpoints({
  get: 'corpmanage/getcorpinfo',
  create: 'corpmanage/createcorp',
  update: 'corpmanage/updatecorp',
  dismiss: 'corpmanage/dismisscorp',
  logo: 'corpmanage/uploadcorplogo',
  // The roles.
  getAuth: 'corpmanage/getrolelist',
  // The job titles.
  getPos: 'corpmanage/getcorppos',
  addAuth: 'corpmanage/addcorprole',
  updateAuth: 'corpmanage/updatecorprole',
  delAuth: 'corpmanage/delcorprole',
  addPos: 'corpmanage/addcorppos',
  delPos: 'corpmanage/delcorppos',
  transRole: 'corpmanage/transfersuperadmin',
  getConfig: 'corpmanage/getcorpconfig',
  upConfig: 'corpmanage/updatecorpconfig',
  updateEmailConfig: 'corpmanage/updateemailconfig',
  deleteEmailConfig: 'corpmanage/delemailconfig',
  getCloudSecret: 'corpmanage/getcloudsecret',
  updateCloudSecret: 'corpmanage/updatecloudsecret',
  portalBannerUpload: 'corpmanage/portalbannerupload',
  // Policies, such as who may log in from where.
  listTactics: get('corpmanage/tactics/list'),
  listTacticsType: get('corpmanage/tacticstype/list'),
  deleteTactics: 'corpmanage/tactics/delete',
  addOrUpdateTactics: 'corpmanage/tactics/addOrUpdate',
});
