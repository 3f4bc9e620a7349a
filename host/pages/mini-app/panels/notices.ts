/*
 * Makes two panels with a single button each: one for a failure, which closes the window, and one
 * with a contact picture, which just goes away. Neither has a cancel choice, so Escape does
 * nothing while one is on top.
 */
import { element } from '../../dom';
import { say } from '../speech';
import { words } from '../words';
import type { Panel } from './panels';
import { textOf, titleOf } from './parts';

/** Its only button closes the app. */
export function errorPanel(text: unknown): Panel {
  // A missing or empty text becomes the general wording for an unknown failure.
  return {
    kind: 'error',
    title: say('failed'),
    content: [titleOf(say('failed')), textOf(words(text) || say('unknown'))],
    confirm: { label: say('end'), act: () => window.close() },
  };
}

/** The picture says how to reach the app's people. */
export function feedbackPanel(picture: string, appName: unknown): Panel {
  const image = Object.assign(new Image(197, 197), { src: picture, alt: say('contact') });
  return {
    kind: 'feedback',
    title: say('feedback'),
    content: [
      titleOf(say('feedback')),
      element('b', '', words(appName)),
      image,
      textOf(say('contactHint')),
    ],
    confirm: { label: say('yes'), act: () => {} },
  };
}
