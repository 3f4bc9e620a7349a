import { endpoints } from '../endpoints';

export default endpoints({
  get: 'corpmanage/getoperationrecord',
  export: 'corpmanage/exportoperationrecord',
});
