import { endpoints } from '../endpoints';

export default endpoints({
  send: 'sms/send',
  // What was sent.
  get: 'sms/list',
  detail: 'sms/detail',
  sendResult: 'sms/send/result',
  excel: 'sms/upload/excel',
  // Despite its name, the configuration.
  failList: 'sms/config',
  resend: 'sms/resend',
  uploadConfig: 'sms/upload/config',
  // The configurations that were uploaded.
  getList: 'sms/get/config',
});
