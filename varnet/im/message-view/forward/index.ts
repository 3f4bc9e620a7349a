export { chooseH5AppIdPromise, openChooseNavs } from './choose-navs';
export { forwardPicture } from './picture';
export { forwardMsg2H5App } from './to-app';
