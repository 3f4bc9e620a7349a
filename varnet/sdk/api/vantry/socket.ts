import { bus, mainIo } from '../../../shared/page';
import { type AppBridge, anyone, echoing, type Group, organisation } from '../types';

/** A connection that comes back this soon was never away. */
const SETTLED_AFTER_MS = 150;

const MESSAGE = 'vantry.socket.onMsg';
const STATE = 'vantry.socket.onStateChange';

declare global {
  /** Logs what is passed on to the team space. */
  var _wvq_show_vantry_msgs: unknown;
}

type Connection = 'online' | 'offline';

const log = (...values: unknown[]): void => {
  if (globalThis._wvq_show_vantry_msgs) console.log(...values);
};

/** The changes of the team space that the server tells, and whether it can be reached. */
export function socket(app: AppBridge): Group {
  let state: Connection = 'online';
  let messages: string | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let hearsState = false;

  const onState = (next: Connection): void => {
    clearTimeout(timer);
    timer = setTimeout(() => {
      if (next === state) return;
      state = next;
      log(STATE, state);
      app.event(STATE, { state });
    }, SETTLED_AFTER_MS);
  };

  return {
    sendMsg: anyone((data) => console.log('vantry.socket.sendMsg', data)),

    onMsgRegister: organisation(() => {
      messages ??= mainIo()?.application.ToVantryNotice.on((push) => {
        log(MESSAGE, push);
        app.event(MESSAGE, push);
      });
    }),
    onMsg: echoing(app, MESSAGE),

    onStateChangeRegister: anyone(() => {
      if (!hearsState) bus()?.on('socketStateChange', onState);
      hearsState = true;
      return { isSupport: true, state };
    }),
    onStateChange: anyone(() => app.event(STATE, { state }), { event: '1' }),

    destroy: anyone(() => {
      if (messages) mainIo()?.application.ToVantryNotice.off(messages);
      messages = undefined;
      clearTimeout(timer);
      bus()?.off('socketStateChange', onState);
      hearsState = false;
    }),
  };
}
