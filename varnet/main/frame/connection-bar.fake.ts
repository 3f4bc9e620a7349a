import { createElement } from 'react';
import { createRoot } from 'react-dom/client';
import { ConnectionBar } from './connection-notice';

/** Draws the bar by itself; answers how to find the notice in it. */
export function drawConnectionBar(): () => Element | null {
  const place = document.body.appendChild(document.createElement('div'));
  createRoot(place).render(createElement(ConnectionBar));
  return () => place.querySelector('[title]');
}
