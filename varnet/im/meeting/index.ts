import './media';

export { initConference, uninitConference } from './control';
