import { session } from 'electron';

type Rule = (
  details: Pick<
    Electron.OnHeadersReceivedListenerDetails,
    'url' | 'responseHeaders' | 'resourceType' | 'webContentsId'
  >,
) => Electron.HeadersReceivedResponse | undefined;

interface Rules {
  /** What pictures the pages may draw. */
  pictures?: Rule;
  cookies?: Rule;
}

const rules: Rules = {};

/** Sets what happens to the answers of servers. The runtime has room for one listener, which the rules share. */
export function onAnswers(added: Rules): void {
  Object.assign(rules, added);
  // As few as possible are held up: a page of ours may load thousands of small answers.
  const types = rules.cookies ? undefined : ['image' as const];
  session.defaultSession.webRequest.onHeadersReceived(
    { urls: ['<all_urls>'], types },
    (details, answer) => answer(rules.pictures?.(details) ?? rules.cookies?.(details) ?? {}),
  );
}
