import type { Session } from './connection';

export interface Cookies {
  session: Session;
  /** Where they come from. */
  url: string;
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
  const addresses = new Map<string, string>();
  // A redirected request goes on under the same name.
  session.on('Network.requestWillBeSent', ({ requestId, request }) =>
    addresses.set(requestId, request.url),
  );
  session.on('Network.responseReceivedExtraInfo', ({ requestId, headers }) => {
    const cookies = Object.entries(headers)
      .filter(([name]) => /^set-cookie$/i.test(name))
      .flatMap(([, text]) => text.split('\n'));
    const url = addresses.get(requestId);
    if (url && cookies.length > 0) tell({ session, url, cookies });
  });
  session.on('Network.loadingFinished', ({ requestId }) => addresses.delete(requestId));
  session.on('Network.loadingFailed', ({ requestId }) => addresses.delete(requestId));
}
