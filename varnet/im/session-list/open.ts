/*
 * Opens a chosen row in one of three ways: the current conversation only gets the focus back in
 * its composer, a known type becomes current through the store, and the rest is requested over the
 * bus.
 */
import ondrel from 'ondrel';
import { choosePlace } from '../../shared/answers/here';
import { bus } from '../../shared/page';
import { im } from '../../shared/page/event-names';
import { store } from '../store';
import type { SessionView } from '../store/views';

/**
 * A row without a type counts as '' and so takes the way over the bus.
 */
const KNOWN: readonly string[] = [
  ondrel.CONVERSATION_TYPE_SINGLE,
  ondrel.CONVERSATION_TYPE_GROUP,
  ondrel.CONVERSATION_TYPE_APP,
];

/** Opens what a row stands for. */
export function openRow({ id, type = '' }: SessionView): void {
  if (id === store.state.session.current) {
    choosePlace();
    window._msgInputCom?.focus();
    return;
  }
  window.__zxDesktop__?.killNotify(id);
  if (KNOWN.includes(type)) void store.action.session.setCurrent(id);
  else bus()?.emit(im.createSession, { sessionId: id, needRequestServer: true });
}
