import { contextBridge, webFrame } from 'electron';
import { readFacts } from './facts';
import { link } from './link';
import { install } from './page-world';
import { inTurns } from './turns';

/** Runs before the page of the main window and of browser windows, in a world of its own. */
webFrame.setVisualZoomLevelLimits(1, 1);

const facts = readFacts(process.argv);

contextBridge.executeInMainWorld({
  func: install,
  args: [facts.isMainWindow ? link : inTurns(link), facts, { ...process.versions }],
});
