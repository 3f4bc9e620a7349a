/**
 * Reads the user agent once, as the module loads, and sorts the device from it; without a
 * navigator the text is empty, so the device counts as a `pc`.
 */
const userAgent = globalThis.navigator?.userAgent ?? '';

const iphone = userAgent.includes('iPhone');
const ipad = userAgent.includes('iPad');
const nokiaN = userAgent.includes('NokiaN');
const androidMajor = /Android (\d)/.exec(userAgent)?.[1];
const ios = iphone || ipad;
/**
 * False, not 0, marks a device without Android; `pc` compares with false.
 */
const android = androidMajor === undefined ? false : Number(androidMajor);

/** The kind of device that the page runs on. */
export const client = {
  engine: {
    webkit: Number.parseFloat(/AppleWebKit\/([\d.]+)/.exec(userAgent)?.[1] ?? '0'),
  },
  system: {
    pc: !ios && android === false && !nokiaN,
    win: false,
    mac: false,
    iphone,
    ipod: false,
    ipad,
    ios,
    android,
    nokiaN,
    winMobile: false,
    microMessenger: /MicroMessenger/i.test(userAgent),
  },
};
