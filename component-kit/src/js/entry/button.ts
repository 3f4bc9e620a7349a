export { Button as default } from '../component/button';
