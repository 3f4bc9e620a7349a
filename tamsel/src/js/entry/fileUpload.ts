export { uploader as default } from '../component/uploader';
