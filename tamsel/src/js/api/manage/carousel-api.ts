import { endpoints } from '../endpoints';

export default endpoints({
  get: 'corpmanage/getcarousellist',
  add: 'corpmanage/addcarousel',
  del: 'corpmanage/delcarousel',
  update: 'corpmanage/updatecarousel',
});
