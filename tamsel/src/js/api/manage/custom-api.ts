import { endpoints } from '../endpoints';

/** Fields that an organisation adds to its records, in areas. */
export default endpoints({
  creatArea: 'corpmanage/createcustomarea',
  creatField: 'corpmanage/createcustomfield',
  getCustom: 'corpmanage/getcustomlist',
  updateCustom: 'corpmanage/updatecustomarea',
  updateField: 'corpmanage/updatecustomfield',
  delArea: 'corpmanage/delcustomarea',
  delField: 'corpmanage/delcustomfield',
  moveArea: 'corpmanage/movecustomarea',
  moveField: 'corpmanage/movecustomfield',
  getFieldList: 'corpmanage/getcustomfieldlist',
});
