import { isResSuccess } from '../shared/answers/answer';
import { hostOfApp, tellAppHosts } from '../shared/apps/app-hosts';
import { mainIo, mainState } from '../shared/page';
import { list, record, text } from '../shared/values/read';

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
  const answer = await mainIo()?.workbench.GoGetAppListV2();
  if (!answer || !isResSuccess(answer)) asked = undefined;
  const apps = list(record(answer?.datas).app_list).map(record);
  tellAppHosts(apps.map(({ home_url }) => home_url));
  return apps.flatMap(({ app_id, home_url }) => placeOf(text(app_id), home_url));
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

/** The apps of the user's list that have their pages there, by their ids. */
export async function appsAt(host: string): Promise<string[]> {
  const places = [...inNavigation(), ...(await inWorkbench())];
  return places.filter((place) => place.host === host).map(({ id }) => id);
}
