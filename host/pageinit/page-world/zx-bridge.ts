/*
 * Builds the bridge object that a page uses to reach the host, from the link and the facts about
 * the page. Most calls go through one `send`, which puts a type and its data into an envelope with
 * a fresh reply name and gives a promise of the answer; SDK actions and window methods are nested
 * inside the data of such an envelope. Blocked addresses come the other way, through
 * `link.listen`.
 */
import { bridgeEvtKey, h5appZxMsgEvt, msgBoxEvtKey, picEvtKey, type ZxBridge } from '../../channel';
import type { PageFacts } from '../facts';
import type { Link } from '../link';
import { makeSend, replyNames, type Send } from '../requester';
import { makeCloseBlocks } from './close-blocks';
import { getStatByPath, pageFiles } from './file-stat';
import { makeHostChannel } from './host-channel';

export function makeZxBridge(link: Link, facts: PageFacts): ZxBridge {
  // Shared with `makeCloseBlocks`, because a second maker with the same prefix would count from 1
  // again and could repeat a name within the same millisecond.
  const nextName = replyNames('cb_');
  const send = makeSend(link, nextName);
  const callAppSdk = (action: string, data?: unknown) => send('callAppSdk', { action, data });
  const runWinMethod = (key: string, ...args: unknown[]) => send('runWinMethod', { key, args });

  return {
    isWindows: facts.isWindows,
    picEvtKey,
    hostChannel: makeHostChannel(link),
    bridgeEvtKey,
    msgBoxEvtKey,
    ...(facts.h5appPreload && { h5appPreload: facts.h5appPreload }),
    h5appZxMsgEvt,
    send,
    ...(facts.isMainWindow && mainWindowOnly(link, send)),
    onBlockedUrl(cbk) {
      link.listen('onBlockedUrl', (url) => cbk(url as string));
    },
    callAppSdk,
    getWatermarkBase64Data: () => callAppSdk('getWatermarkBase64Data'),
    getDarkWatermarkBase64Data: () => callAppSdk('getDarkWatermarkBase64Data'),
    runWinMethod,
    // Without an argument this sends `{ key: 'setClosable', args: [false] }`, so leaving the value
    // out forbids closing.
    setClosable: (val = false) => runWinMethod('setClosable', val),
    openNativeScreenShare: (base64Str) => send('openNativeScreenShare', { base64Str }),
    forwardTextMsg: (text) => send('forwardTextMsg', text),
    comeToFront: (value) => send('comeToFront', value),
    ...makeCloseBlocks(link, send, nextName),
  };
}

/**
 * In other windows these members are absent, since spreading `false` adds nothing; callers have to
 * test for them first.
 */
function mainWindowOnly(link: Link, send: Send): Partial<ZxBridge> {
  const files = pageFiles(send);
  return {
    getStatByPath: (path, isCancelled, keep) =>
      getStatByPath({ ...files, keep }, path, isCancelled),
    // `askNow` hands back the answer itself, not a promise.
    getClipboardPaths: () => link.askNow('getClipboardPaths') as string[],
    secrets: {
      keep: (name, value) => send('keepSecret', { name, value }) as Promise<boolean>,
      read: (name) => link.askNow('readSecret', name) as string | null,
      remove: (name) => send('removeSecret', name) as Promise<boolean>,
    },
  };
}
