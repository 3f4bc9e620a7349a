import app from './app';
import banner from './banner';
import appstore from './store';

export default { app, banner, appstore };
