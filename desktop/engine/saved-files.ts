import { type Protocol, unlessGone } from './connection';
import type { Paused } from './frames';
import type { Tab } from './tab';

const FRAME_RULES = /^(x-frame-options|content-security-policy)$/i;

/** The headers of an answer that is to be saved, not shown. */
function asAttachment({ responseHeaders = [] }: Paused): Protocol.Fetch.HeaderEntry[] {
  const kept = responseHeaders.filter(({ name }) => !FRAME_RULES.test(name));
  const named = kept.find(({ name }) => name.toLowerCase() === 'content-disposition');
  const value = named?.value.replace(/^\s*inline/i, 'attachment') ?? 'attachment';
  return [...kept.filter((header) => header !== named), { name: 'Content-Disposition', value }];
}

/** Loads what is to be saved in frames that nobody sees, so that the page stays where it is. */
export class SavedFiles {
  readonly #tab: Tab;
  /** Frames whose answer is still to come. */
  readonly #frames = new Set<string>();
  /**
   * All frames ever made for this: the engine may report a download only after its frame has gone.
   */
  readonly #made = new Set<string>();

  constructor(tab: Tab) {
    this.#tab = tab;
  }

  hasMade(frameId: string): boolean {
    return this.#made.has(frameId);
  }

  /** Saves whatever comes from the address; false when nothing does. */
  async load(url: string): Promise<boolean> {
    const { session } = this.#tab;
    const { objectId } = await this.#tab.runAside(`document.documentElement.appendChild(
      Object.assign(document.createElement('iframe'), { hidden: true }),
    )`);
    const { node } = await session.send('DOM.describeNode', { objectId });
    const frameId = node.frameId ?? '';
    this.#frames.add(frameId);
    this.#made.add(frameId);
    try {
      const { isDownload = false } = await session.send('Page.navigate', { url, frameId });
      return isDownload;
    } finally {
      this.#frames.delete(frameId);
      const functionDeclaration = 'function () { this.remove(); }';
      await session.send('Runtime.callFunctionOn', { objectId, functionDeclaration });
    }
  }

  /** Turns the answer into a file; false when the request is none of these. */
  take(paused: Paused): boolean {
    const { requestId, responseStatusCode: status, responseErrorReason, session } = paused;
    const isAnswer = status !== undefined || responseErrorReason !== undefined;
    if (!isAnswer || !this.#frames.has(paused.frameId)) return false;
    const isRedirect = status !== undefined && status >= 300 && status < 400;
    const answer =
      status === undefined || status >= 400
        ? session.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
        : session.send('Fetch.continueResponse', {
            requestId,
            ...(!isRedirect && { responseCode: status, responseHeaders: asAttachment(paused) }),
          });
    answer.catch(unlessGone);
    return true;
  }
}
