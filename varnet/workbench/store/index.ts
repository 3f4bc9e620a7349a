/*
 * Creates the store together with its actions and keeps the pair on globalThis, so that a second
 * run of this module on the page takes up the same state instead of starting an empty one.
 */
import { type AppsAction, appsActions } from './actions';
import { AppsStore } from './state';

export type { WorkbenchApp } from './state';

interface WorkbenchStore {
  store: { appsStore: AppsStore };
  action: { appsAction: AppsAction };
}

declare global {
  var __zxWorkbenchStore__: WorkbenchStore | undefined;
}

function create(): WorkbenchStore {
  const appsStore = new AppsStore();
  // The actions must get this very instance, and creating them already fills its pinned ids.
  return { store: { appsStore }, action: { appsAction: appsActions(appsStore) } };
}

/** The page's one store of the workbench. */
const workbench: WorkbenchStore = globalThis.__zxWorkbenchStore__ ?? create();
globalThis.__zxWorkbenchStore__ = workbench;

export default workbench;
