export { Icon as default } from '../component/icon';
