import { getText } from '../../shared/lang';
import { ofLogin } from '../../shared/widgets/dialogs/own-layer';
import { inDesktop } from '../desktop';
import { LintraInstallPanel } from './panel';

const MASK = '-2';

/**
 * Makes sure of the connector that some apps work with, by having the user install it. "cancel": he
 * doesn't want to.
 */
export async function ensureLintra(): Promise<'ok' | 'cancel'> {
  if ((await inDesktop((host) => host.hasLintra())) === true) return 'ok';
  return new Promise((resolve) => {
    const end = (answer: 'ok' | 'cancel') => {
      resolve(answer);
      dialog.remove();
    };
    const dialog = ofLogin.show({
      className: 'install-plugin-modal',
      title: getText('connector.title', 'Pellin插件管理'),
      content: <LintraInstallPanel onInstalled={() => end('ok')} />,
      btn: null,
      onClickKey(key) {
        if (key !== MASK) end('cancel');
      },
    });
    void dialog.removePromise?.promise.then(() => resolve('cancel'));
  });
}
