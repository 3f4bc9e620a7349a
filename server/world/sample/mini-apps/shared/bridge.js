/** How the pages of every mini-app talk with the client around them. */
(() => {
  const answers = new Map();
  let calls = 0;

  const send = (queue, request) =>
    JSON.parse(
      parent.MiniAppBridge.postMessages(`wvjbscheme://return/${queue}/${JSON.stringify(request)}`),
    );

  window.WebViewJavascriptBridge = {
    /** The client stands still until it has answered. */
    callSync: (handlerName, data) => send('_fetchSyncQueue', { handlerName, data }),

    call: (handlerName, data) =>
      new Promise((answer) => {
        calls += 1;
        // Answers to the page that was here before may still come.
        const callbackId = `${performance.timeOrigin}-${calls}`;
        answers.set(callbackId, answer);
        send('_fetchQueue', { handlerName, data, callbackId });
      }),

    _handleMessageFromNative(message) {
      const { responseId, responseData } = JSON.parse(message);
      answers.get(responseId)?.(responseData);
      answers.delete(responseId);
    },
  };
})();
