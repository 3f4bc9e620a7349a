import { init } from 'relvo';

/** The page's one door to the messaging server. */
export const io = init();

window.__mainIo__ = io;
