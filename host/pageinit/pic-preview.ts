import { contextBridge, webFrame } from 'electron';
import { readFacts } from './facts';
import { type Link, link } from './link';
import { makeSend, replyNames, type Send } from './requester';

/** All that the picture viewer's page gets of the host, as the page global `picHost`. */
export interface PicHost {
  isWindows: boolean;
  /** Never rejects and has no time-out. */
  send: Send;
  listen: Link['listen'];
  /** The application menu can zoom any page. */
  getZoomFactor(): number;
}

const host: PicHost = {
  isWindows: readFacts(process.argv).isWindows,
  send: makeSend(link, replyNames('pic_cb_')),
  listen: link.listen,
  getZoomFactor: () => webFrame.getZoomFactor(),
};

contextBridge.exposeInMainWorld('picHost', host);
