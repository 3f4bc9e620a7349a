import sms from './sms';

export default { sms };
