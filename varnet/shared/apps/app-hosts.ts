import { isResSuccess } from '../answers/answer';
import { overdue } from '../answers/overdue';
import zxFuns from '../host/zx-funs';
import { mainIo } from '../page';
import { preprocessUrl } from '../shared-utils';
import { list, type Rec, record, text } from '../values/read';
import { webHost } from '../values/web-host';

/** The host that has an app's pages, by its address in the organisation's list; empty where it has none. */
export const hostOfApp = (home: unknown): string => webHost(preprocessUrl(text(home) ?? ''));

/** Lets the desktop client know where the organisation's apps are: there they may use camera and the like. */
export function tellAppHosts(homes: readonly unknown[]): void {
  const hosts = new Set(homes.map(hostOfApp).filter(Boolean));
  if (zxFuns.isDesktop && hosts.size > 0) void zxFuns.addAppHosts([...hosts]);
}

const appsIn = (answer: Rec): Rec[] => list(record(answer.datas).app_list).map(record);

async function readApps(): Promise<Rec> {
  const answer = record(await mainIo()?.workbench.GoGetAppListV2());
  if (isResSuccess(answer)) tellAppHosts(appsIn(answer).map(({ home_url }) => home_url));
  return answer;
}

/** The apps of the workbench, if the server says which. */
export async function askForApps(): Promise<Rec[] | undefined> {
  const answer = await overdue.ask('app hosts', readApps);
  return isResSuccess(answer) ? appsIn(answer) : undefined;
}
