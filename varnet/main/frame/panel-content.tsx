import { observer } from 'mobx-react';
import { useEffect, useReducer, useState } from 'react';
import { useLatest } from '../../shared/answers/latest';
import { SdkIframe } from '../../shared/apps/sdk-iframe';
import { store } from '../store';
import { keepKeys } from './keep-keys';
import { NavBundlePanel } from './nav-bundle-panel';
import { WebAppFrames } from './web-app-frames';

const PRELOAD_DELAY = 3000;
const VANTRY_TIMEOUT = 60_000;

declare global {
  interface Window {
    _wvq_print_h5app_ifrsAttr?: unknown;
  }
}

window._wvq_print_h5app_ifrsAttr = false;

/** Loads the team space a while after the login, so that it opens at once. */
function usePreloadedVantry(frames: WebAppFrames): number {
  const [isReady, setReady] = useState(0);
  const latest = useLatest();
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    void latest.use(store.action.mainInfo.loginPromise, () => {
      timer = setTimeout(() => {
        const vantry = store.action.mainInfo.getVantryNav();
        if (!vantry?.app_id) return;
        frames.preload(vantry.app_id, vantry.url, {
          timeout: VANTRY_TIMEOUT,
          loading: true,
          isListed: true,
        });
        setReady(1);
      }, PRELOAD_DELAY);
    });
    return () => clearTimeout(timer);
  }, [frames, latest]);
  return isReady;
}

/** The body of the main frame: one panel for each tab that has a module, and the web apps' frames. */
export const PanelContent = observer(function PanelContent() {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const [frames] = useState(() => new WebAppFrames(redraw));
  const isVantryReady = usePreloadedVantry(frames);
  useEffect(keepKeys, []);
  const { mainNavs, currNav } = store.state.mainInfo;
  const leave = () => store.action.mainInfo.setCurrent2Msg();
  const shown = frames.frames({ opts: currNav.opts, leave });
  if (window._wvq_print_h5app_ifrsAttr) {
    // Their addresses are signed: what follows the path stays out of the log.
    const attributes = shown.map((frame) => ({ ...frame, url: frame.url?.replace(/[?#].*/, '') }));
    console.log('ifrsAttr', attributes);
  }
  return (
    <div className="panel-content" data-t-a-s={isVantryReady}>
      {mainNavs.map(
        ({ key, js, init }) =>
          js && <NavBundlePanel key={key} data={{ key, js, init, isCurr: key === currNav.key }} />,
      )}
      {shown.map(({ key, ...frame }) => (
        <SdkIframe key={key} {...frame} isInFront={!frame.hide} />
      ))}
    </div>
  );
});
