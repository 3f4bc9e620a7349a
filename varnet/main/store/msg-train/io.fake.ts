import { vi } from 'vitest';

type Answer = Record<string, unknown>;

class Push {
  listeners: ((push: Answer) => void)[] = [];
  on = (listener: (push: Answer) => void) => this.listeners.push(listener);
  offAll = () => {
    this.listeners = [];
  };
  /** Content of a notice, as the server pushes it. */
  tell(content: Answer): void {
    for (const listener of this.listeners) listener({ push_msg: { content } });
  }
}

export const requests = new Map<string, ReturnType<typeof vi.fn>>();

/** What the server answers to a request from now on; nothing but success until told. */
export function asked(name: string) {
  const request = requests.get(name) ?? vi.fn(async (): Promise<Answer> => ({ err_code: '0' }));
  requests.set(name, request);
  return request;
}

export const pushes = {
  ToMsgTrainNotice: new Push(),
  ToSetFollowNotice: new Push(),
  ToDealLaterNotice: new Push(),
};

/** Takes the place of the module `io`. */
export const io = {
  user: new Proxy(pushes, {
    get: (target, name) => Reflect.get(target, name) ?? asked(String(name)),
  }),
};

export const ok = (datas?: unknown, more?: Answer): Answer => ({ err_code: '0', datas, ...more });

export const settled = () => new Promise((resolve) => setTimeout(resolve));
