import { endpoints, get } from '../endpoints';

export default endpoints({
  create: 'corpmanage/workportal/create',
  update: 'corpmanage/workportal/update',
  get: get('corpmanage/workportal/get'),
  createBanner: 'corpmanage/workportal/banner/create',
  updateBanner: 'corpmanage/workportal/banner/update',
  deleteBanner: get('corpmanage/workportal/banner/delete'),
  // Reads them.
  checkBanner: get('corpmanage/workportal/banner/get'),
});
