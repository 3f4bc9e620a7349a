import type { OpenEndpoints } from '../handler';
import { appPage } from '../world/sample/pages';

/** Web pages that the client opens in windows and panels of its own. */
export const openEndpoints: OpenEndpoints = {
  'workbench/approval': () => appPage('approval'),
  'workbench/calendar': () => appPage('calendar'),
  'workbench/release': () => appPage('release'),
  'workbench/holiday': () => appPage('holiday'),
  'workbench/news': () => appPage('news'),
  'fed/group-share': () => appPage('groupShare'),
  'fed/robot': () => appPage('robot'),
};
