/*
 * Mounts React content in the test page and lets tests click and read it. `draw` renders
 * synchronously, so its box can be read at once, while `click` waits until React has applied what
 * the click changed. Each drawing leaves a cleanup that runs after the test.
 */
import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { afterEach } from 'vitest';
import { settle } from './settle';

const cleanups: (() => void)[] = [];

afterEach(() => {
  // `splice(0)` empties the list as it hands it over, so no cleanup runs twice. Drawings are taken
  // down before the body is emptied, while their elements are still in the page.
  for (const clean of cleanups.splice(0)) clean();
  document.body.replaceChildren();
});

/** Draws into the page as a screen does, and again with each call of `redraw`. */
export function draw(content: ReactNode): { box: HTMLElement; redraw: (next: ReactNode) => void } {
  const box = document.createElement('div');
  document.body.append(box);
  const root = createRoot(box);
  const redraw = (next: ReactNode) => flushSync(() => root.render(next));
  // Rendering null unmounts the content, so its refs and effects release what they hold, such as
  // listeners on the document.
  cleanups.push(() => redraw(null));
  redraw(content);
  return { box, redraw };
}

export async function click(selector: string): Promise<void> {
  const element = document.querySelector<HTMLElement>(selector);
  if (!element) throw new Error(`Nothing to click: ${selector}`);
  element.click();
  await settle();
}

export const exists = (selector: string): boolean => document.querySelector(selector) !== null;

/**
 * Gives '' for a missing element as well as for an empty one; `exists` tells them apart.
 */
export const textOf = (selector: string): string =>
  document.querySelector(selector)?.textContent ?? '';
