import { endpoints, get } from '../endpoints';

export default endpoints({
  get: { ...get('im/workportal'), contentType: 'application/json' },
  sort: { uri: 'im/workportal/sort', contentType: 'application/json' },
  getData: { uri: 'im/workportal/getaccessstatisticdata', contentType: 'application/json' },
});
