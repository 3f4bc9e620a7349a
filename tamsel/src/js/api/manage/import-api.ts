import { endpoints } from '../endpoints';

export default endpoints({
  uploadImport: 'corpmanage/uploadimport',
  // Changes to people who are there already.
  uploadUpdate: 'corpmanage/uploadupdate',
  getProcess: 'corpmanage/getimportprogress',
  getUpdateProcess: 'corpmanage/getupdateprogress',
  downloadDemo: 'corpmanage/downloaddemo',
  // A large organisation takes its time.
  exportAddRessList: { uri: 'corpmanage/exportaddresslist', timeout: false },
  getExportAddressListProgeress: 'corpmanage/getexportprogress',
});
