export { forwardPicture } from './picture';
export { forwardMsg2H5App } from './to-app';
