import { askForApps, hostOfApp } from '../shared/apps/app-hosts';
import { mainState } from '../shared/page';
import { text } from '../shared/values/read';

/** An app can have come to the list since it was last asked for. */
const FRESH_MS = 60_000;

interface Place {
  id: string;
  host: string;
}

const placeOf = (id: string | undefined, home: unknown): Place[] => {
  const host = hostOfApp(home);
  return id && host ? [{ id, host }] : [];
};

let asked: { token: unknown; at: number; places: Promise<Place[]> } | undefined;

async function askForPlaces(): Promise<Place[]> {
  const apps = await askForApps();
  if (!apps) asked = undefined;
  return (apps ?? []).flatMap(({ app_id, home_url }) => placeOf(text(app_id), home_url));
}

/** Of the workbench's apps: the user needn't have opened it yet. */
function inWorkbench(): Promise<Place[]> {
  const token = mainState()?.loginInfo.loginInfo.get('token');
  const isFresh = asked && asked.token === token && performance.now() - asked.at < FRESH_MS;
  if (!asked || !isFresh) asked = { token, at: performance.now(), places: askForPlaces() };
  return asked.places;
}

const inNavigation = (): Place[] =>
  (mainState()?.mainInfo.centerNavs ?? []).flatMap(({ app_id, info }) =>
    placeOf(app_id, info?.home_url),
  );

const all = async (): Promise<Place[]> => [...inNavigation(), ...(await inWorkbench())];

/** The apps of the user's list that have their pages there, by their ids. */
export const appsAt = async (host: string): Promise<string[]> =>
  (await all()).filter((place) => place.host === host).map(({ id }) => id);

/** Where the apps of the user's list have their pages. */
export const appHosts = async (): Promise<string[]> => (await all()).map(({ host }) => host);
