import { browserKeys } from '../browser-keys';
import { isHeadless } from '../engine/flags';
import { keepCaret } from './caret';
import { type Base64, makeCodec } from './codec';
import { keepCookies } from './cookies';
import { calmConsole, handOver, watchFrame } from './frame';
import { handOverPrints, watchPrints } from './prints';
import { lendScreens } from './screens';
import { type PageFacts, startPage } from './start';

/** The page global that carries texts to the host; the start script takes it away at once. */
export const OUTBOX = '__desktopOutbox';

/** Newer engines convert bytes to Base64 themselves, which is faster. */
interface NativeBase64 {
  toBase64?(): string;
}

function makePageBase64(): Base64 {
  const { fromBase64 } = Uint8Array as { fromBase64?: (text: string) => Uint8Array };
  return {
    fromBytes(bytes) {
      const native = (bytes as NativeBase64).toBase64?.();
      if (native !== undefined) return native;
      const pieces: string[] = [];
      // A call can only have a limited number of arguments.
      for (let start = 0; start < bytes.length; start += 32768) {
        pieces.push(String.fromCharCode(...bytes.subarray(start, start + 32768)));
      }
      return btoa(pieces.join(''));
    },
    toBytes: (text) =>
      fromBase64?.call(Uint8Array, text) ??
      Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0)),
  };
}

/** Some compilers name functions through a helper that a page doesn't have. */
const HEAD = `const __name = (f) => f;
const outbox = globalThis.${OUTBOX};
delete globalThis.${OUTBOX};
const tell = (...news) => outbox(JSON.stringify(news));`;

/** Name the events between a frame's own world and ours. */
const CHANNELS = ['desktop-open', 'desktop-submit'].map((name) => JSON.stringify(name)).join();

const PRINT_CHANNEL = JSON.stringify('desktop-print');

/** The script that watches a frame from a world of its own. The secret is for all frames of a page. */
export const watcherSource = (menuKeys: string[], secret: string): string => `(() => {
${HEAD}
(${watchFrame})(tell, ${CHANNELS}, ${JSON.stringify(menuKeys)}, ${JSON.stringify(browserKeys())});
(${watchPrints})(tell, ${PRINT_CHANNEL}, ${JSON.stringify(secret)});
})()`;

/** The script for frames in which nothing of the host's runs. */
export const frameSource = `(() => {
${HEAD}
(${handOver})(${CHANNELS});
(${calmConsole})();
(${handOverPrints})(${PRINT_CHANNEL});
(${keepCaret})();
(${keepCookies})();
})()`;

/** The script that a window's page runs first, with the window's own start script in it. */
export function pageSource(facts: PageFacts, preload?: string): string {
  const script = preload
    ? `function (exports, require, module, __filename, __dirname, process) {\n${preload}\n}`
    : 'undefined';
  return `(() => {
${HEAD}
if (!outbox) return;
(${handOver})(${CHANNELS});
(${calmConsole})();
(${handOverPrints})(${PRINT_CHANNEL});
(${keepCaret})();
(${keepCookies})();
if (window !== window.top) return;
(${lendScreens})(${isHeadless});
const codec = (${makeCodec})((${makePageBase64})());
(${startPage})(tell, codec, ${JSON.stringify(facts)}, ${script});
})()`;
}
