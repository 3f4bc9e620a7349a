import { endpoints } from '../endpoints';

/** Rules that keep members out of the directory and of searches. */
export default endpoints({
  create: 'corpmanage/createhiderule',
  delete: 'corpmanage/delhiderule',
  get: 'corpmanage/gethiderule',
  update: 'corpmanage/updatehiderule',
  refresh: 'corpmanage/refreshhidesearch',
});
