import { endpoints, get } from '../endpoints';

/** The console for the whole server. */
export default endpoints({
  change: 'corpmanage/changeCorpInfo',
  getCorps: get('corpmanage/getCloudCorps'),
  resetPwd: 'corpmanage/resetSuperadminPassword',
  login: 'corpmanage/loginCorpmanage',
  upAdminPwd: 'corpmanage/updatemasteradminpwd',
  clientUpload: 'corpmanage/clientupload',
  clientConfigAdd: 'corpmanage/clientsetting/add',
  clientConfigupdate: 'corpmanage/clientsetting/update',
  clientVersion: get('corpmanage/clientversion'),
  getcloudspace: 'corpmanage/getcloudspace',
  setclouddiskconfig: 'corpmanage/setclouddiskconfig',
  startcleardisk: 'corpmanage/startcleardisk',
  getclearprogress: 'corpmanage/getclearprogress',
  // One page at a time.
  getCloudCorps2: 'corpmanage/v2/getCloudCorps',
  getCloudCorpNum: 'corpmanage/getcloudcorpnum',
  getCloudAllocUserNum: 'corpmanage/getcloudallocusernum',
  updateCorpStatus: 'corpmanage/updatecorpstatus',
  getLoginLockConfig: 'corpmanage/account/loginLock/get',
  updateLoginLockConfig: 'corpmanage/account/loginLock/update',
  // The package that all mini-apps share.
  mppublicupload: 'corpmanage/uploadpublicpackage',
  getMpPublicInfo: 'corpmanage/getpackageconfig',
});
