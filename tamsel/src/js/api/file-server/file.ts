import { endpoints, get } from '../endpoints';

export default endpoints({
  upload: 'file/upload',
  query: get('file/query'),
  get: get('file/get'),
  upload_avatar: 'file/upload_avatar',
  get_avatar: get('file/get_avatar'),
  delete: get('file/delete'),
  batch_get_avatar: 'file/batch/get_avatar',
});
