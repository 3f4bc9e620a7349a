/*
 * Opens dialogs through their handlers and then plays the shell page by calling the closer that
 * the handler left on the app. The closer's values decide whether the waiting call is answered or
 * fails.
 */
import { expect, test } from 'vitest';
import type { DialogResolvers } from '../running';
import { call, fakeApp } from './fakes';

test.each<[string, keyof DialogResolvers, unknown[], object | string]>([
  ['alert', 'closeAlert', [1], { cancel: true, confirm: false }],
  ['showModal', 'closeAlert', [0], { cancel: false, confirm: true }],
  ['alert', 'closeAlert', ['0'], 'buttonIndex error'],
  ['modal', 'closeImgModal', [1], { buttonIndex: 1 }],
  ['modal', 'closeImgModal', [2], 'index error'],
  ['prompt', 'closePrompt', [1, 'words'], { buttonIndex: 1, value: 'words' }],
  ['prompt', 'closePrompt', [], 'index error'],
  ['showActionSheet', 'closeActionSheet', [3], { tapIndex: 3 }],
  ['showActionSheet', 'closeActionSheet', [-1], 'user cancel'],
])('%s, closed by %s(%j), answers %j', async (name, close, values, expected) => {
  const app = fakeApp();
  const answer = call(app, `device.notification.${name}`);
  // The handler sets the closer before `call` returns its promise, so the dialog can be closed
  // here without waiting first.
  app[close]?.(...values);
  if (typeof expected === 'string') await expect(answer).rejects.toThrow(expected);
  else expect(await answer).toEqual(expected);
});

test('a dialog takes the place of the last of its kind, and of no other', async () => {
  const app = fakeApp();
  const first = call(app, 'device.notification.alert', { title: 'first' });
  const prompt = call(app, 'device.notification.prompt');
  const second = call(app, 'device.notification.showModal', { title: 'second' });
  // `showModal` shares `closeAlert` with `alert`. Opening it calls the old closer without values,
  // which is no valid button, so the first call fails.
  await expect(first).rejects.toThrow('buttonIndex error');
  app.closeAlert?.(0);
  // The promise is already settled by button 0, so a second click changes nothing.
  app.closeAlert?.(1);
  expect(await second).toEqual({ cancel: false, confirm: true });
  app.closePrompt?.(0, '');
  expect(await prompt).toEqual({ buttonIndex: 0, value: '' });
});
