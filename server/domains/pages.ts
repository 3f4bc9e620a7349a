import { echo } from '../echo';
import type { OpenEndpoints } from '../handler';
import { apiPage } from '../world/sample/api-page';
import { appPage } from '../world/sample/pages';

/** Web pages that the client opens in windows and panels of its own. */
export const openEndpoints: OpenEndpoints = {
  'workbench/approval': () => appPage('approval'),
  'workbench/calendar': () => appPage('calendar'),
  'workbench/release': () => appPage('release'),
  'workbench/holiday': () => appPage('holiday'),
  'workbench/news': () => appPage('news'),
  'workbench/api': () => apiPage(),
  'workbench/echo': echo,
  'fed/web-vantry/index.html': () => appPage('team'),
  'fed/group-share': () => appPage('groupShare'),
  'fed/robot': () => appPage('robot'),
};
