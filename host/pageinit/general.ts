import { contextBridge, webFrame } from 'electron';
import { readFacts } from './facts';
import { link } from './link';
import { install } from './page-world';

/** Runs before the page of the main window and of browser windows, in a world of its own. */
webFrame.setVisualZoomLevelLimits(1, 1);

contextBridge.executeInMainWorld({
  func: install,
  args: [link, readFacts(process.argv), { ...process.versions }],
});
