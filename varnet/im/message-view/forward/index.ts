export { chooseH5AppIdPromise, openChooseNavs } from './choose-navs';
export { forwardMsg2H5App } from './to-app';
