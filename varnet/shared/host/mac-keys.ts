/** macOS has Command and Control where other systems have Ctrl. The client's `isMac` is true on Linux as well. */
export const hasMacKeys = (): boolean => /mac os/i.test(navigator.userAgent);
