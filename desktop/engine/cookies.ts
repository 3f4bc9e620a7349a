import type { Session } from './connection';

export interface Cookies {
  session: Session;
  /** Where they come from. */
  url: string;
  /** The frame that has asked; workers have none. */
  frameId?: string;
  /** They come with a page. */
  isPage: boolean;
  /** As the server has sent them. */
  cookies: string[];
}

/** The engine tells of cookies only along with all else that a page sends and gets. */
export const hearNetwork = (session: Session) =>
  session.send('Network.enable', {
    maxTotalBufferSize: 0,
    maxResourceBufferSize: 0,
    maxPostDataSize: 0,
  });

export function listenForCookies(session: Session, tell: (cookies: Cookies) => void): void {
  const requests = new Map<string, Pick<Cookies, 'url' | 'frameId' | 'isPage'>>();
  // A redirected request goes on under the same name.
  session.on('Network.requestWillBeSent', ({ requestId, request, frameId, type }) =>
    requests.set(requestId, { url: request.url, frameId, isPage: type === 'Document' }),
  );
  session.on('Network.responseReceivedExtraInfo', ({ requestId, headers }) => {
    const cookies = Object.entries(headers)
      .filter(([name]) => /^set-cookie$/i.test(name))
      .flatMap(([, text]) => text.split('\n'));
    const request = requests.get(requestId);
    if (request && cookies.length > 0) tell({ session, ...request, cookies });
  });
  session.on('Network.loadingFinished', ({ requestId }) => requests.delete(requestId));
  session.on('Network.loadingFailed', ({ requestId }) => requests.delete(requestId));
}
