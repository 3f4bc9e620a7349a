import { endpoints } from '../endpoints';

export default endpoints({
  single: 'search/message/single',
  group: 'search/message/group',
  // How many hits each conversation has.
  singleOrGroup: 'search/message/aggs',
  // How many hits each day has.
  singleOrGroupDate: 'search/message/aggsByDate',
});
