export { Tree as default } from '../component/tree';
