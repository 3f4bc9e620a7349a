export { PromiseClass } from '../../util/promise-class';
export { type FragmentDom, ShowDom } from './show-dom';
export { Child, type LayerProps, SuperDom } from './super-dom';
