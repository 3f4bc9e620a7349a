import { mainAction, mainState } from '../../shared/page';
import { store } from '../store';

/** Whether the user sees what arrives in a conversation. */
export const isInView = (id: string): boolean =>
  id === store.state.session.current &&
  mainAction()?.mainInfo.currNavIsMsg() === true &&
  !mainState()?.mainInfo.isInactive;
