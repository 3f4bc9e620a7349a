import { endpoints } from '../endpoints';

export default endpoints({
  getWords: 'audit/sensitive/words',
  report: 'audit/sensitive/report',
  upload: 'audit/sensitive/upload',
  download: 'audit/sensitive/download',
  getList: 'audit/sensitive/list',
  getConfig: 'audit/sensitive/config/get',
  setConfig: 'audit/sensitive/config/set',
  getRecordList: 'audit/sensitive/record',
});
