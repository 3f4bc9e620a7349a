import { endpoints, get } from '../endpoints';

export default endpoints({
  get: get('corpmanage/app/get_bot'),
  create: 'corpmanage/bot/create',
  incomingCreate: 'corpmanage/bot/incoming_create',
  outgoingCreate: 'corpmanage/bot/outgoing_create',
  delete: 'corpmanage/bot/delete',
  incomingDelete: 'corpmanage/bot/incoming_delete',
  outgoingDelete: 'corpmanage/bot/outgoing_delete',
  update: 'corpmanage/bot/update',
  incomingUpdate: 'corpmanage/bot/incoming_update',
  outgoingUpdate: 'corpmanage/bot/outgoing_update',
  getHookList: get('corpmanage/bot/service/list'),
  // The app that a hook belongs to, with its secret.
  getInfoByHookUrl: get('corpmanage/bot/app/query'),
});
