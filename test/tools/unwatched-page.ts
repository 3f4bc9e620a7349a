import type { Browser, CDPSession } from 'playwright-core';
import { traceTasks, UNTIL_SHOWN } from './measure';

interface Reply {
  id?: number;
  result?: object;
  error?: { message: string };
}

interface Evaluated {
  result: { value?: unknown };
  exceptionDetails?: object;
}

/**
 * A page that Playwright doesn't know of. It watches the network of its own pages: each message of a socket is
 * copied to it first, and one of megabytes reaches the page a second late.
 */
export class UnwatchedPage {
  readonly #devtools: CDPSession;
  readonly #session: string;
  readonly #waiting = new Map<number, (reply: Reply) => void>();
  #orders = 0;

  private constructor(devtools: CDPSession, session: string) {
    this.#devtools = devtools;
    this.#session = session;
    devtools.on('Target.receivedMessageFromTarget', ({ sessionId, message }) => {
      const reply: Reply = JSON.parse(message);
      if (sessionId !== session || reply.id === undefined) return;
      this.#waiting.get(reply.id)?.(reply);
      this.#waiting.delete(reply.id);
    });
  }

  static async open(browser: Browser, url: string): Promise<UnwatchedPage> {
    const devtools = await browser.newBrowserCDPSession();
    const { browserContextId } = await devtools.send('Target.createBrowserContext');
    const size = { width: 1280, height: 800 };
    const { targetId } = await devtools.send('Target.createTarget', {
      url: 'about:blank',
      browserContextId,
      ...size,
    });
    const { sessionId } = await devtools.send('Target.attachToTarget', { targetId });
    const page = new UnwatchedPage(devtools, sessionId);
    await page.#send('Page.navigate', { url });
    return page;
  }

  async #send(method: string, params: object): Promise<object> {
    this.#orders += 1;
    const id = this.#orders;
    const reply = new Promise<Reply>((resolve) => this.#waiting.set(id, resolve));
    const message = JSON.stringify({ id, method, params });
    await this.#devtools.send('Target.sendMessageToTarget', { sessionId: this.#session, message });
    const { result = {}, error } = await reply;
    if (error) throw new Error(`${method}: ${error.message}`);
    return result;
  }

  /** The value of an expression; that of a promise is awaited. */
  async evaluate<Value>(expression: string): Promise<Value> {
    const { result, exceptionDetails } = (await this.#send('Runtime.evaluate', {
      expression,
      awaitPromise: true,
      returnByValue: true,
    })) as Evaluated;
    if (exceptionDetails) throw new Error(JSON.stringify(exceptionDetails));
    return result.value as Value;
  }

  /** Waits until an expression is true. A page that is being loaded has none. */
  async until(expression: string): Promise<void> {
    const end = Date.now() + 60_000;
    const isTrue = () => this.evaluate<boolean>(`Boolean(${expression})`).catch(() => false);
    while (!(await isTrue())) {
      if (Date.now() > end) throw new Error(`never true: ${expression}`);
      await this.pause(20);
    }
  }

  pause(ms: number): Promise<void> {
    return new Promise((resolve) => setTimeout(resolve, ms));
  }

  /** Presses the first element that holds these words, as a hand does. */
  async click(selector: string, words = ''): Promise<void> {
    const found = `[...document.querySelectorAll(${JSON.stringify(selector)})]
      .find(({ textContent }) => textContent.includes(${JSON.stringify(words)}))`;
    await this.until(found);
    const place = await this.evaluate<object>(`(() => {
      const element = ${found};
      element.scrollIntoView({ block: 'nearest' });
      const { left, top, width, height } = element.getBoundingClientRect();
      return { x: left + width / 2, y: top + height / 2 };
    })()`);
    const press = { ...place, button: 'left', clickCount: 1 };
    await this.#send('Input.dispatchMouseEvent', { ...place, type: 'mouseMoved' });
    await this.#send('Input.dispatchMouseEvent', { ...press, type: 'mousePressed' });
    await this.#send('Input.dispatchMouseEvent', { ...press, type: 'mouseReleased' });
  }

  /** Milliseconds from the first key or click of `act` to the frame that shows such an element. */
  async timeTo(act: () => Promise<unknown>, selector: string, words = ''): Promise<number> {
    await this.evaluate(
      `void (window.watch = (${UNTIL_SHOWN})(${JSON.stringify([selector, words])}))`,
    );
    await act();
    return this.evaluate('watch.shown');
  }

  /** Milliseconds of its longest piece of work while `act` runs. */
  longestTask(act: () => Promise<unknown>): Promise<number> {
    return traceTasks(this.#devtools, (script) => this.evaluate(script), act);
  }

  async type(text: string): Promise<void> {
    await this.#send('Input.insertText', { text });
  }

  async press(key: string, windowsVirtualKeyCode: number): Promise<void> {
    const pressed = { key, code: key, windowsVirtualKeyCode };
    await this.#send('Input.dispatchKeyEvent', { ...pressed, type: 'rawKeyDown' });
    await this.#send('Input.dispatchKeyEvent', { ...pressed, type: 'keyUp' });
  }
}
