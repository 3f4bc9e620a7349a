import { endpoints } from '../endpoints';

export default endpoints({
  getdataanalysis: 'corpmanage/getdataanalysis',
});
