import './index.css';
import type { MiniAppBridge } from '../../component/miniapps/channels';
import { startShell } from './shell';

declare global {
  interface Window {
    /** By the start script. The app's pages reach it too, through their parent. */
    MiniAppBridge: MiniAppBridge;
  }
}

startShell(window.MiniAppBridge);
