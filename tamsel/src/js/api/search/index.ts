import dept from './dept';
import group from './group';
import msg from './msg';
import user from './user';

export default { dept, group, msg, user };
