import { promptFetch } from '../../shared/answers/prompt-fetch';
import clientIdentity, { packConfig } from '../../shared/app-config';
import { loginText } from '../../shared/page';
import { local } from '../../shared/page/storage';
import { number, type Rec, record, text } from '../../shared/values/read';
import { inDesktop } from '../desktop';
import { store } from '../store';
import { isNewerBuild } from './versions';

/** The version that the server offers, and what becomes of it here. */
export interface Offer {
  version: string;
  needUpdate: boolean;
  enforce: boolean;
  description: string;
}

const addressOf = (system: string): string =>
  `${local.getServerIp()}/fed/web_liveupdate/${system}.json?_t=${Date.now()}`;

async function fetchFeed(): Promise<Rec> {
  try {
    const answer = await promptFetch(addressOf(packConfig.isWindows ? 'win6' : 'mac6'));
    return answer.ok ? record(await answer.json()) : {};
  } catch {
    return {};
  }
}

/** The host reads from the hash where to save the package, and under which id to note it. */
async function downloadLink(homepage: string | undefined, fid: string): Promise<string> {
  if (!homepage) return '';
  const folder =
    loginText('downloadPath') || text(await inDesktop((host) => host.getDownloadPath())) || '';
  // A hash in the server's address could name another folder.
  const [address] = homepage.split('#');
  return `${address}#fid=${encodeURIComponent(fid)}&path=${encodeURIComponent(folder)}`;
}

async function read(isPolling: boolean): Promise<Offer | undefined> {
  const feed = await fetchFeed();
  // `latest` is a version that isn't offered to everybody yet. Users who check for updates
  // themselves get it already.
  const offered = !isPolling && feed.latest ? record(feed.latest) : feed;
  const version = text(offered.client_ver);
  if (!version) return undefined;

  const currentVer = clientIdentity.client_ver ?? '';
  const running = { version: currentVer, time: window.versions?.buildTime ?? 0 };
  const needUpdate = isNewerBuild({ version, time: number(offered.buildTime) }, running);
  const fid = `new_dmg_${version}`;
  const dmgUrl = await downloadLink(text(offered.homepage), fid);
  const found = { srvNewVer: version, currentVer, needUpdate, fid, dmgUrl };
  store.action.file.setVersionInfo({ ...offered, ...found });
  const description = text(offered.description) ?? '';
  return { version, needUpdate, enforce: offered.enforce === true, description };
}

let asked: Promise<Offer | undefined> | undefined;

/** Asks which version there is, once for all who want to know at the same time. */
export function readFeed(isPolling: boolean): Promise<Offer | undefined> {
  asked ??= read(isPolling).finally(() => {
    asked = undefined;
  });
  return asked;
}
