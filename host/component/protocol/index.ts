import { app } from 'electron';
import { defaultProtocolClient } from '../../config';
import { words } from '../../language';
import type { MainLogic } from '../../main-logic';
import { system } from '../../system';
import { parseUrl, type Query, readQuery } from '../util/address';
import { tell } from '../util/show-dialog';
import { hostActions } from './host-actions';

const schemes = /^(zelvox|pellin):\/\//;
/** The installer passes it to make the client leave before it replaces the program. */
const quitRequest = /^(zelvox|pellin):\/\/quitsafe\//;

/** Takes the single-instance lock and binds the URL schemes. False: this process must end. */
export function initZelvoxProtocol(main: MainLogic): boolean {
  if (!app.requestSingleInstanceLock()) return false;
  if (checkZelvoxProtocolQuitsafe(process.argv)) return false;

  app.on('second-instance', (_event, argv) => {
    if (checkZelvoxProtocolQuitsafe(argv)) return;
    main.showMainWindow();
    if (system.isWindows) for (const argument of argv) processZelvoxProtocol(main, argument);
  });
  app.on('open-url', (event, url) => {
    event.preventDefault();
    processZelvoxProtocol(main, url);
  });
  if (defaultProtocolClient && !app.isDefaultProtocolClient('pellin')) {
    app.setAsDefaultProtocolClient('pellin');
    app.setAsDefaultProtocolClient('zelvox');
  }
  return true;
}

export function checkZelvoxProtocolQuitsafe(argv: string[]): boolean {
  const isAsked = argv.some((argument) => quitRequest.test(argument));
  if (isAsked) app.quit();
  return isAsked;
}

/** Starts what a link of our schemes names. False: it is no such link. */
export function processZelvoxProtocol(main: MainLogic, link: string): boolean {
  if (!schemes.test(link)) return false;
  const { host, path, query } = parseLink(link);
  const action = Object.hasOwn(hostActions, host) ? hostActions[host] : undefined;
  if (action) void action(main, path, query);
  else void tell(words().host.dialog.oldVersion);
  return true;
}

function parseLink(link: string): { host: string; path: string; query: Query } {
  // Hosts of unknown schemes keep their case; those of web addresses don't.
  const url = parseUrl(link.replace(schemes, 'http://'));
  return {
    host: url?.hostname ?? '',
    path: url?.pathname ?? '',
    query: readQuery(url?.searchParams ?? new URLSearchParams()),
  };
}
