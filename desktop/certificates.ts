import { unlessGone } from './engine/connection';
import type { Tab } from './engine/tab';

const told = new Set<string>();

/**
 * Names servers whose certificate the engine doesn't trust on the terminal: the page hears no more than that it couldn't
 * connect, and the user can't do anything about it.
 */
export function tellOfCertificates(tab: Tab): void {
  tab.session.on('Log.entryAdded', ({ entry: { text, url = '' } }) => {
    const [fault] = /ERR_CERT_\w+/.exec(text) ?? [];
    // Of a socket, only the text names the server.
    const [, host] = /(?:https|wss):\/\/([^/\s'"]+)/.exec(`${text} ${url}`) ?? [];
    if (!fault || !host || told.has(host)) return;
    told.add(host);
    console.error(`This machine doesn't trust the certificate of ${host}: ${fault}`);
  });
  tab.session.send('Log.enable').catch(unlessGone);
}
