import { isBuilt } from '../../shared/parts';
import workbench, { type WorkbenchApp } from '../store';
import { hindrance, isMiniApp } from './open-app';

/** The apps of these ids that there are: first those that can run here. */
export function appsOf(ids: readonly string[] = []): WorkbenchApp[] {
  const { appsMap } = workbench.store.appsStore;
  const found = ids.flatMap((id) => appsMap.get(id) ?? []);
  const shown = found.filter((app) => isBuilt.miniApps || !isMiniApp(app));
  return [...shown.filter((app) => !hindrance(app)), ...shown.filter(hindrance)];
}
