import { endpoints } from '../endpoints';

/** Clears the data on devices that a user has logged in on. */
export default endpoints({
  list: 'erasure/list',
  remove: 'erasure/remove',
  report: 'erasure/report',
});
