/**
 * What the organisation's pages load to talk with the client around them: `client.call('biz.chat...', {...})`
 * and `client.on('event', ...)`. Written for browsers, as text, since pages are served as text.
 */
export const APP_LIBRARY = `
const client = (() => {
  const TYPE = 'application/x-postmate-v1+json';
  const answers = new Map();
  const events = new Map();
  const early = [];
  let holder;
  let calls = 0;

  const emit = (name, data) => {
    const message = { postmate: 'emit', type: TYPE, value: { name, data } };
    if (holder) holder.source.postMessage(message, holder.origin);
    else early.push([name, data]);
  };
  const call = (name, data) => new Promise((resolve) => {
    const callback = 'callbacks[' + (++calls) + ']';
    answers.set(callback, resolve);
    emit(name, { callback, data, other: {} });
  });

  addEventListener('message', ({ data, source, origin }) => {
    if (source !== parent || !data || data.type !== TYPE) return;
    if (data.postmate === 'handshake') {
      // A page opened from files has no origin that could be named.
      holder = { source, origin: origin === 'null' || origin === 'file://' ? '*' : origin };
      source.postMessage({ postmate: 'handshake-reply', type: TYPE }, holder.origin);
      early.splice(0).forEach(([name, value]) => emit(name, value));
      return;
    }
    if (data.postmate !== 'call') return;
    const { key, data: reply } = data.data;
    if (data.property === 'messageHandlers') {
      const name = key.slice(key.indexOf('"') + 1, key.lastIndexOf('"'));
      (events.get(name) || []).forEach((hear) => hear(reply.data));
      return;
    }
    const answer = answers.get(key);
    answers.delete(key);
    if (answer) answer(reply);
  });

  const on = (name, hear) => events.set(name, [...(events.get(name) || []), hear]);
  const ready = call('config', {}).then(async ({ data }) => {
    await call('init', {});
    return data.clientApiList;
  });
  return { call, on, ready };
})();
`;
