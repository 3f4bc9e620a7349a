import { fields, list, text } from '../util/read';

/** A page of an app, with its query. Apps write it with slashes before it and without. */
export const barePath = (address: unknown): string => text(address).replace(/^[\\/]+/, '');

/** The pages that users reach without another before them. */
interface TopPages {
  home: string;
  tabs: { pagePath: string }[];
}

/** The shell page draws its bars by them, and the host shares by them. */
export function readTopPages(manifest: unknown): TopPages {
  const { entryPagePath, pages, tabBar } = fields(manifest);
  return {
    home: barePath(entryPagePath) || barePath(fields(list(pages)[0]).route),
    tabs: list(fields(tabBar).list).map((tab) => ({ pagePath: barePath(fields(tab).pagePath) })),
  };
}

export const isTab = ({ tabs }: TopPages, path: string): boolean =>
  tabs.some((tab) => tab.pagePath === path);

/**
 * An address with a query isn't the home page or a tab: it may show a single room instead of the
 * list.
 */
export function isHomeOrTab(top: TopPages, address: string): boolean {
  const [path = '', query] = barePath(address).split('?', 2);
  return !query && (path === top.home || isTab(top, path));
}
