/*
 * Turns navigation calls into orders for the shell page and answers `true` without learning
 * whether the page followed them.
 */
import { fields } from '../../util/read';
import { barePath, isTab, readTopPages } from '../page-paths';
import { type Handlers, passesOn } from './handler';

/** The shell page does the walking; the host only says where to. */
export const navigation: Handlers = {
  'biz.util.navigateTo'(data, app) {
    app.sendToWeb('pushRouteStack', barePath(fields(data).url));
    return true;
  },

  'biz.util.redirectTo'(data, app) {
    // The extra `true` is all that sets this order apart from that of `navigateTo`.
    app.sendToWeb('pushRouteStack', barePath(fields(data).url), true);
    return true;
  },

  'biz.util.switchTab'(data, app) {
    const { url } = fields(data);
    // Tested before `barePath`, which makes an empty path of a missing url and would hide the
    // difference between the two failures.
    if (!url) throw new Error('bad url');
    const path = barePath(url);
    if (!isTab(readTopPages(app.appJson), path)) throw new Error('url not a tab');
    app.sendToWeb('switchTab', path);
    return true;
  },

  'biz.util.navigateBack': passesOn('navigateBack'),
  'biz.navigation.setNavigationBarTitle': passesOn('setNavigationBarTitle'),
  'biz.navigation.setNavigationBarColor': passesOn('setBackgroundColor'),
};
