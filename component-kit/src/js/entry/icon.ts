import '../../css/icon.css';

export { Icon as default } from '../component/icon';
