/** The system's own dialogs speak its language; those that stand in for them speak the client's. */
export { words } from '../host/language';
