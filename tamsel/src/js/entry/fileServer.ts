export { default } from '../api/file-server';
