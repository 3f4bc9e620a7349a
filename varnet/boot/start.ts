import { type BuiltBundle, bundleTable } from './bundles';
import { contentConfig, contentRoot } from './content-root';
import { pageConfig } from './page-config';

/** Set by the build. */
declare const BUNDLES: BuiltBundle[];
declare const BUILD_DATE: string;
/** What the first screen needs of the content root: files there, with their release stamps. */
declare const FIRST_CONTENT: string[];

const isDesktop = Boolean(window.zxBridge);

if (isDesktop) {
  window._tv_im_wss = true;
} else {
  window.addEventListener('beforeunload', (event) => {
    if (window._refresh_im_page) return;
    event.preventDefault();
    event.returnValue = `确定关闭“${document.title}”吗？`;
  });
}

// The host's start script may leave a `module`, which libraries would take for Node's.
Object.assign(window, { module: undefined });

window.projectOtherConfig = pageConfig(location.href, window.versions?.client);

if (location.href.includes('widget=1')) {
  window.isWidget = true;
  document.documentElement.classList.add('browser-widget');
}

window.fedBuildDate = BUILD_DATE;
window.ModuleLoaderConfig = bundleTable(BUNDLES);
window.System?.config(window.ModuleLoaderConfig);

// Fetches all that the first screen needs at once. Otherwise each module would only ask for the
// next when it has arrived.
const [plugin = '', ...content] = FIRST_CONTENT.map((file) => `${contentRoot(location)}/${file}`);
const { _main: { depsCss = [] } = {} } = window.ModuleLoaderConfig.settings;
const first = ['_config', contentConfig(BUILD_DATE), plugin];
for (const name of [...first, ...content, ...depsCss, '_main']) void window.System?.fetch(name);
// A failure leaves the page with its loading texts, which say how to try again.
for (const name of first) void window.System?.import(name);
