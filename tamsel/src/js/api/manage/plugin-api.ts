import { endpoints } from '../endpoints';

export default endpoints({
  get: 'corpmanage/plugin/list',
  edit: 'corpmanage/plugin/edit',
  switch: 'corpmanage/plugin/switch',
  remove: 'corpmanage/plugin/remove',
  sort: 'corpmanage/plugin/sort',
  create: 'corpmanage/plugin/create',
  bot: 'corpmanage/plugin/bots',
});
