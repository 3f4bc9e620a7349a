import '../../css/button.css';

export { Button as default } from '../component/button';
