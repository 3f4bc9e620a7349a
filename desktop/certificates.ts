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
    if (!fault || !URL.canParse(url)) return;
    const { origin } = new URL(url);
    if (told.has(origin)) return;
    told.add(origin);
    console.error(`This machine doesn't trust the certificate of ${origin}: ${fault}`);
  });
  tab.session.send('Log.enable').catch(unlessGone);
}
