import type { Versions } from '../../channel';
import type { PageFacts } from '../facts';
import type { Link } from '../link';
import { installScreenPicker } from './screen-picker';
import { makeZxBridge } from './zx-bridge';

/**
 * Runs in the page's own world. The build makes this one function that holds all it imports, since
 * nothing else of a start script can be called over there.
 */
export function install(link: Link, facts: PageFacts, components: NodeJS.ProcessVersions): void {
  window.versions = {
    ...components,
    client: facts.client,
    buildTime: facts.buildTime,
    server: facts.server,
  } satisfies Versions;
  window.zxBridge = makeZxBridge(link, facts);
  if (facts.isMainWindow) {
    Object.defineProperty(File.prototype, 'path', {
      configurable: true,
      get(this: File) {
        return link.pathOf(this);
      },
    });
  }
  installScreenPicker(window.zxBridge.send);
}
