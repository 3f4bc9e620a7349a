export { io } from '../../shared/page';
