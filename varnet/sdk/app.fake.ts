/*
 * Plays the web app at the far end of an inline frame. Posting to the frame's window is replaced
 * by a recorder, and what the app says is dispatched on the test's own window as a message event
 * that names the frame as its source. A test opens the channel first, by load and handshake reply,
 * then calls or emits, and reads answers and events from the one list of recorded messages.
 */
import { vi } from 'vitest';
import { MESSAGE_TYPE } from './channel/messages';
import type { Reply } from './host/reply';

interface Sent {
  postmate: string;
  property?: string;
  data?: { key: string; data: Reply };
}

/** The app's side of a frame: speaks for its page, and keeps what the page is told. */
export function fakeApp(element: Element | undefined, origin = 'https://app.example') {
  if (!(element instanceof HTMLIFrameElement) || !element.contentWindow) {
    throw new Error('The app has no frame');
  }
  const source = element.contentWindow;
  const sent: Sent[] = [];
  const post = vi.spyOn(source, 'postMessage').mockImplementation((message: Sent) => {
    sent.push(message);
  });
  const say = (message: object, from: Partial<MessageEventInit> = {}): void => {
    const data = { type: MESSAGE_TYPE, ...message };
    window.dispatchEvent(new MessageEvent('message', { source, origin, data, ...from }));
  };
  let calls = 0;
  const replyTo = (callback: string) => sent.find(({ data }) => data?.key === callback)?.data?.data;

  return {
    sent,
    post,
    say,
    load: () => element.dispatchEvent(new Event('load')),
    reply: (from?: Partial<MessageEventInit>) => say({ postmate: 'handshake-reply' }, from),
    async open(): Promise<void> {
      this.load();
      this.reply();
      await Promise.resolve();
    },
    emit: (name: string, data?: unknown) => say({ postmate: 'emit', value: { name, data } }),
    /** Calls an operation, and resolves with what the app is answered. */
    async call(name: string, data?: unknown, other?: unknown): Promise<Reply | undefined> {
      calls += 1;
      // The number gives each call a key of its own, so the first match in the record is its own
      // answer.
      const callback = `answers[${calls}]`;
      this.emit(name, { callback, data, other });
      // Under fake timers waitFor moves the clock on at each check.
      await vi.waitFor(() => {
        if (!replyTo(callback)) throw new Error(`${name} isn't answered`);
      });
      return replyTo(callback);
    },
    events: (name: string) =>
      sent.flatMap(({ data }) => (data?.key === `messageHandlers["${name}"]` ? data.data : [])),
  };
}
