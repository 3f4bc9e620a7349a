/** Switches for whoever looks for a fault; set them in the browser's console. */
declare global {
  interface Window {
    /** A click on a message writes it to the console. */
    _wvq_msg_debug?: unknown;
    /** Groups show the senders' departments whatever they have chosen. */
    _wvq_show_dept?: unknown;
    /** What was deleted on this device stays visible. */
    _wvq_show_del_msg?: unknown;
    /** The list says that it is loading also while it shows messages. */
    _wvq_show_msg_loading?: unknown;
  }
}

window._wvq_show_del_msg ??= location.search.includes('show_del_msg=1');

export const switches: Pick<
  Window,
  '_wvq_msg_debug' | '_wvq_show_dept' | '_wvq_show_del_msg' | '_wvq_show_msg_loading'
> = window;
