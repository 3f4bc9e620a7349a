/** What pages import to ask the client for something. */
export const client = window.WebViewJavascriptBridge;
export const { call, callSync } = client;

/** In the user's language: Chinese, or else English. */
export const say = (chinese, english) =>
  document.documentElement.lang.startsWith('zh') ? chinese : english;

/** An element with its attributes and children: `make('p', { className: 'note' }, 'words')`. */
export function make(tag, attributes = {}, ...children) {
  const element = Object.assign(document.createElement(tag), attributes);
  element.append(...children.filter((child) => child !== undefined));
  return element;
}
