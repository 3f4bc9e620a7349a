import { endpoints, get } from '../endpoints';

export default endpoints({
  uploadIcon: 'corpmanage/app/upload',
  create: 'corpmanage/app/create',
  delete: 'corpmanage/app/delete',
  get: get('corpmanage/app/get_corp_app'),
  // What the left bar of the client shows.
  own: get('corpmanage/app/get_left_conf'),
  // Official accounts that wait for a review.
  getVerify: 'corpmanage/officialaccount/get_verify',
  updateVerify: 'corpmanage/officialaccount/update_verify',
  // The server spells it so.
  getFold: 'corpmanage/officialaccount/get_flod',
  upFold: 'corpmanage/officialaccount/update_flod',
  updateConf: 'corpmanage/app/update_left_conf',
  update: 'corpmanage/app/update',
  upload: 'corpmanage/app/package/upload',
  // Extension apps that are official accounts.
  extendcreate: 'corpmanage/officialaccount/create',
  extendget: 'corpmanage/officialaccount/get',
  extendupdate: 'corpmanage/officialaccount/update',
  // Extension apps that are apps.
  newextendcreate: 'corpmanage/app/extend/create',
  newextendget: 'corpmanage/app/extend/get',
  newextendupdate: 'corpmanage/app/extend/update',
  // The apps of the fifth screen.
  updateCenterApp: 'corpmanage/app/update_center_app',
  getCenterApp: get('corpmanage/app/get_center_app'),
});
