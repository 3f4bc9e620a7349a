import workbench, { type WorkbenchApp } from '../store';
import { hindrance } from './open-app';

/** The apps of these ids that there are: first those that can run here. */
export function appsOf(ids: readonly string[] = []): WorkbenchApp[] {
  const { appsMap } = workbench.store.appsStore;
  const found = ids.flatMap((id) => appsMap.get(id) ?? []);
  return [...found.filter((app) => !hindrance(app)), ...found.filter(hindrance)];
}
