/** Every module's script lies beside the page, and so do its pictures and texts. */
const PUBLIC_PATH = './';

export const asset = (file: string): string => PUBLIC_PATH + file;
