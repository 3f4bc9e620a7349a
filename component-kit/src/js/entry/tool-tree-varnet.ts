/**
 * The place of the picker's messaging-server data source, which will attach `WebIm` to `Tree`. The
 * page's loader names this script already.
 */
export {};
