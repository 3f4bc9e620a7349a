/** The application in whose name the server sends its own notices. */
export const SYSTEM_APP = '1';
