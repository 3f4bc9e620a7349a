import { barePath, readTopPages } from '../../component/miniapps/page-paths';
import { fields, list, text } from '../../component/util/read';
import { words } from './words';

interface PageRecord {
  route: string;
  title?: string;
  /** Of the title, as the app wrote it. */
  colour?: string;
  background?: string;
}

export interface Tab {
  text: string;
  pagePath: string;
  /** Addresses; absent where the app names none of its own files. */
  icon?: string;
  selectedIcon?: string;
}

/** A mini-app as its window shows it, read from what its author and the server wrote. */
export interface App {
  /** Absent where the server tells none. */
  name?: string;
  logo: string;
  isTrial: boolean;
  isDevServer: boolean;
  /** The address below which its pages lie; empty after a failure, when there is nothing to show. */
  address: string;
  /** The page wanted first, with its query. */
  url: string;
  home: string;
  pages: PageRecord[];
  tabs: Tab[];
}

export function readApp(config: unknown, address = ''): App {
  const { pages, tabBar, url, version_type, devServerMode, appInfo } = fields(config);
  const { name, logo_url } = fields(fields(appInfo).datas);
  return {
    name: words(name) || undefined,
    logo: text(logo_url),
    isTrial: version_type === 'trial',
    isDevServer: devServerMode === true,
    address,
    url: barePath(url),
    home: readTopPages(config).home,
    pages: list(pages).map(readPage),
    tabs: list(fields(tabBar).list).map((tab) => readTab(tab, address)),
  };
}

function readPage(page: unknown): PageRecord {
  const { route, window } = fields(page);
  const { navigationBarTitleText, navigationBarTextStyle, navigationBarBackgroundColor } =
    fields(window);
  return {
    route: barePath(route),
    title: words(navigationBarTitleText),
    colour: text(navigationBarTextStyle),
    background: text(navigationBarBackgroundColor),
  };
}

function readTab(tab: unknown, address: string): Tab {
  const { text: label, pagePath, iconPath, selectedIconPath } = fields(tab);
  return {
    text: words(label) ?? '',
    pagePath: barePath(pagePath),
    icon: fileAddress(address, iconPath),
    selectedIcon: fileAddress(address, selectedIconPath),
  };
}

/** The address of one of the app's own files; a path that leads out of them has none. */
function fileAddress(address: string, path: unknown): string | undefined {
  const file = barePath(path);
  if (!address || !file) return undefined;
  const folder = new URL(address, document.baseURI).href;
  const found = new URL(folder + file).href;
  return found.startsWith(folder) ? found : undefined;
}
