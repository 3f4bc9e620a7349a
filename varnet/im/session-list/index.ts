export { SessionListAside } from './aside';
