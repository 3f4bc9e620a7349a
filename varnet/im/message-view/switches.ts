/** Switches for finding faults, set in the browser's console. */
declare global {
  interface Window {
    /** A click on a message writes it to the console. */
    _wvq_msg_debug?: unknown;
    /** Groups show the senders' departments, even if their setting hides them. */
    _wvq_show_dept?: unknown;
    /** Messages deleted on this device stay visible. */
    _wvq_show_del_msg?: unknown;
    /** The list also says that it is loading while it shows messages. */
    _wvq_show_msg_loading?: unknown;
  }
}

window._wvq_show_del_msg ??= location.search.includes('show_del_msg=1');

export const switches: Pick<
  Window,
  '_wvq_msg_debug' | '_wvq_show_dept' | '_wvq_show_del_msg' | '_wvq_show_msg_loading'
> = window;
