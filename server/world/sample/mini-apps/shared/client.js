/** How the pages of every mini-app talk with the client around them. */

const answers = new Map();
let calls = 0;

const send = (queue, request) =>
  JSON.parse(
    parent.MiniAppBridge.postMessages(`wvjbscheme://return/${queue}/${JSON.stringify(request)}`),
  );

/** The client stands still until it has answered. */
export const callSync = (handlerName, data) => send('_fetchSyncQueue', { handlerName, data });

export const call = (handlerName, data) =>
  new Promise((answer) => {
    calls += 1;
    // Answers to the page that was here before may still come.
    const callbackId = `${performance.timeOrigin}-${calls}`;
    answers.set(callbackId, answer);
    send('_fetchQueue', { handlerName, data, callbackId });
  });

window.WebViewJavascriptBridge = {
  _handleMessageFromNative(message) {
    const { responseId, responseData } = JSON.parse(message);
    answers.get(responseId)?.(responseData);
    answers.delete(responseId);
  },
};

/** How often the client has told the page that it shows. */
export const heard = { shown: 0 };

/** In the language of the window: Chinese, or else English. */
export const say = (chinese, english) =>
  document.documentElement.lang.startsWith('zh') ? chinese : english;

/** An element with its attributes and children: `make('p', { className: 'note' }, 'words')`. */
export function make(tag, attributes = {}, ...children) {
  const element = Object.assign(document.createElement(tag), attributes);
  element.append(...children.filter((child) => child !== undefined));
  return element;
}
