/*
 * Sends a page's request to embed a view through guardViews, and checks both whether it is
 * prevented and what becomes of the view's preferences.
 */
import { pathToFileURL } from 'node:url';
import { expect, test, vi } from 'vitest';
import { page as mainPage } from '../../config';
import { fakePage } from '../../fakes';
import { guardViews } from './guard-views';

/**
 * The query and fragment must not keep the page from being recognised as our own.
 */
const ownPage = `${pathToFileURL(mainPage)}?x=1#/chat`;

test.each([
  [ownPage, true],
  ['https://apps.example/dist/index.html', false],
  ['file:///home/Downloads/index.html', false],
])('%s may embed pages: %s, and never with powers of their own', (url, isAllowed) => {
  const page = fakePage(url);
  guardViews(page);
  const preventDefault = vi.fn();
  // The listener overwrites this object in place, even when embedding is prevented, so the same
  // object is examined afterwards.
  const wishes = { preload: '/evil.js', nodeIntegrationInWorker: true, webSecurity: false };
  page.emit('will-attach-webview', { preventDefault }, wishes);
  expect(preventDefault).toHaveBeenCalledTimes(isAllowed ? 0 : 1);
  expect(wishes).toMatchObject({ nodeIntegrationInWorker: false, webSecurity: true });
  expect(wishes.preload).toMatch(/h5app\.js$/);
});
