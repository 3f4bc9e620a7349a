export { default } from '../api/meeting-room';
