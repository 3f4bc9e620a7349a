import { contextBridge, ipcRenderer } from 'electron';
import type { MsgBoxConversation } from '../channel';

/** All that the message box's page gets of the host, as the page global `msgboxAPI`. */
export interface MsgboxAPI {
  /** Hears what the client speaks, at the start and after every change. */
  languageChange(listener: (language: string) => void): void;
  /** Hears of every new list. */
  setConversations(listener: (conversations: MsgBoxConversation[]) => void): void;
  /** The user has had enough of the blinking. */
  closeAvatarFlash(): void;
  clickConversation(key: string): void;
}

const api: MsgboxAPI = {
  languageChange(listener) {
    ipcRenderer.on('languageChange', (_event, language) => listener(String(language)));
  },
  setConversations(listener) {
    ipcRenderer.on('setConversations', (_event, conversations) => listener(conversations));
  },
  closeAvatarFlash: () => ipcRenderer.send('closeAvatarFlash'),
  clickConversation: (key) => ipcRenderer.send('clickConversation', key),
};

contextBridge.exposeInMainWorld('msgboxAPI', api);
