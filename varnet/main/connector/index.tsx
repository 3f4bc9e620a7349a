import { Modal } from 'component-kit';
import { main } from '../../shared/event-names';
import { getText } from '../../shared/lang';
import { bus } from '../../shared/page';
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
      bus()?.off(main.logout, cancel);
      dialog.remove();
      resolve(answer);
    };
    const cancel = () => end('cancel');
    const dialog = Modal.show({
      className: 'install-plugin-modal',
      title: getText('connector.title', 'Pellin插件管理'),
      content: <LintraInstallPanel onInstalled={() => end('ok')} />,
      btn: null,
      onClickKey(key) {
        if (key !== MASK) cancel();
      },
    });
    bus()?.on(main.logout, cancel);
  });
}
