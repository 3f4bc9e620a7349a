import { fields } from '../../util/read';
import { isTab, pagePath } from '../page-paths';
import { pickNumbers, pickTexts } from './arguments';
import type { Handlers } from './handler';

/** The shell page does the walking; the host only says where to. */
export const navigation: Handlers = {
  'biz.util.navigateTo'(data, app) {
    app.sendToWeb('pushRouteStack', pagePath(fields(data).url));
    return true;
  },

  'biz.util.redirectTo'(data, app) {
    app.sendToWeb('pushRouteStack', pagePath(fields(data).url), true);
    return true;
  },

  'biz.util.switchTab'(data, app) {
    const { url } = fields(data);
    if (!url) throw new Error('bad url');
    const path = pagePath(url);
    if (!isTab(app.appJson ?? {}, path)) throw new Error('url not a tab');
    app.sendToWeb('switchTab', path);
    return true;
  },

  'biz.util.navigateBack'(data, app) {
    app.sendToWeb('navigateBack', pickNumbers(data, 'delta'));
    return true;
  },

  'biz.navigation.setNavigationBarTitle'(data, app) {
    app.sendToWeb('setNavigationBarTitle', pickTexts(data, 'title', 'textStyle'));
    return true;
  },

  'biz.navigation.setNavigationBarColor'(data, app) {
    app.sendToWeb('setBackgroundColor', pickTexts(data, 'backgroundColor'));
    return true;
  },
};
