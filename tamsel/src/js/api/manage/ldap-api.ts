import { endpoints } from '../endpoints';

export default endpoints({
  create: 'ldap/create',
  getInfo: 'ldap/info',
  update: 'ldap/update',
  remove: 'ldap/remove',
  sync: 'ldap/sync',
  configure: 'ldap/configure',
  record: 'ldap/record',
});
