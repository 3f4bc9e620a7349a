import '../../css/tree.css';

export { Tree as default } from '../component/tree';
