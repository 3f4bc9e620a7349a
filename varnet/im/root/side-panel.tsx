/*
 * Shows a web app beside the messages, driven by the side frame's state in the store. The
 * component is loaded when the panel first becomes visible and then kept, so later openings use it
 * at once. Closing goes through the store too.
 */
import { observer } from 'mobx-react';
import { type ComponentType, useEffect, useState } from 'react';
import type { SideIframeProps } from '../../sdk/side-iframe';
import { useLatest } from '../../shared/answers/latest';
import { getText } from '../../shared/lang';
import { importModule } from '../../shared/page';
import { record } from '../../shared/values/read';
import { requestTip } from '../../shared/widgets/request-tip';
import { store } from '../store';

type Panel = ComponentType<SideIframeProps>;

/** The panel comes with the host of web apps, which is loaded with the first of them. */
async function loadPanel(): Promise<Panel | undefined> {
  try {
    const host = record(await importModule('_sdk'))['varnet-sdk'];
    return typeof host === 'function' ? (Reflect.get(host, 'SideIframe') as Panel) : undefined;
  } catch (error) {
    console.error('Loading the side panel failed', error);
    return undefined;
  }
}

const close = () => store.action.additional.setSideIframe({ visible: false });

/** The web app that was opened beside the messages. */
export const SidePanel = observer(function SidePanel() {
  const { visible, url, hide } = store.state.additional.sideIframe;
  const [Panel, setPanel] = useState<Panel>();
  const latest = useLatest();
  useEffect(() => {
    // Once loaded, the component is never fetched again.
    if (!visible || Panel) return;
    void latest.use(loadPanel(), (loaded) => {
      // Wrapped in a function, because React would call a bare component as an updater of the
      // state.
      if (loaded) return setPanel(() => loaded);
      const errMsg = getText('h5app.notLoaded', 'SDK JS加载异常，无法打开目标内容！');
      requestTip.show({ errMsg, errStatus: 'error' });
      // Sets visible back to false, so that the next opening runs the effect and tries again.
      close();
    });
  }, [visible, Panel, latest]);
  return Panel && <Panel visible={visible} url={url} hide={hide} onClose={close} />;
});
