import { endpoints } from '../endpoints';

export default endpoints({
  upload: 'corpmanage/uploadavatar',
});
