import '../component/scroll/scroll.css';

export { Scroll as default } from '../component/scroll';
