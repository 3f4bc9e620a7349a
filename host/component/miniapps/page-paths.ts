import { fields, list, text } from '../util/read';
import type { AppManifest } from './channels';

/** The shell page and the host read an app's pages alike. Its author wrote the manifest: nothing in it is certain. */

/** A page with its query, however many slashes its address began with. */
export const pagePath = (address: unknown): string => text(address).replace(/^[\\/]+/, '');

export const homePath = ({ entryPagePath, pages }: AppManifest): string =>
  text(entryPagePath) || text(fields(list(pages)[0]).route);

export const isTab = ({ tabBar }: AppManifest, path: string): boolean =>
  list(fields(tabBar).list).some((tab) => fields(tab).pagePath === path);

/** One that a user reaches without any page before it. With a query it is one of many. */
export function isHomeOrTab(manifest: AppManifest, address: string): boolean {
  const [path = '', query] = pagePath(address).split('?');
  return !query && (path === homePath(manifest) || isTab(manifest, path));
}
