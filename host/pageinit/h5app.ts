/*
 * Joins an embedded web app to the page that holds it, over one channel for both directions.
 * Listeners get the values without the event.
 */
import { contextBridge, ipcRenderer } from 'electron';
import { h5appZxMsgEvt } from '../channel';
import { type HolderLink, install } from './page-world/h5app';
import { waitForTurn } from './turns';

/** Runs before the page of every embedded web app. */
const link: HolderLink = {
  post(...values) {
    waitForTurn();
    ipcRenderer.sendToHost(h5appZxMsgEvt, ...values);
  },
  listen: (listener) => {
    ipcRenderer.on(h5appZxMsgEvt, (_event, ...values) => listener(...values));
  },
};

contextBridge.executeInMainWorld({ func: install, args: [link] });
