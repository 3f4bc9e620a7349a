export { default } from '../api/worktable';
