import { createRequire } from 'node:module';
import type { Size } from 'electron';
import { getAppPath } from '../../config';
import { system } from '../../system';

/** The native add-on sees minimised windows too, and can restore one. */
interface AddOn {
  getWindowSources(options: { thumbnailSize: Size; fetchWindowIcons: boolean }): unknown;
  showWindow(sourceId: string): void;
}

let loaded: AddOn | undefined;

function addOn(): AddOn | undefined {
  const isThere = system.isMac || (system.isWindows && !system.release.startsWith('6'));
  if (!isThere) return undefined;
  const folder = system.isWindows ? 'win' : 'mac';
  loaded ??= createRequire(__filename)(getAppPath(`${folder}/screenshareutils`)) as AddOn;
  return loaded;
}

/** Every window with its picture as encoded bytes; none where there is no add-on. */
export async function getWindowSources(
  thumbnailSize: Size,
  fetchWindowIcons: boolean,
): Promise<unknown> {
  return (await addOn()?.getWindowSources({ thumbnailSize, fetchWindowIcons })) ?? [];
}

export function selectedWindowById(sourceId: string): void {
  addOn()?.showWindow(sourceId);
}
