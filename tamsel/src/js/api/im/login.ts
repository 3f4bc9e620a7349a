import { endpoints } from '../endpoints';

export default endpoints({
  signin: 'v1/getToken',
  // Where and when the user may log in.
  checkRule: 'gointerface/tactics/get',
});
