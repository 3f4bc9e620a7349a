import { HandleEmitter } from './handle-emitter';

/** The one bus on which the page's modules tell each other what happened. */
export const event: HandleEmitter = (() => {
  const bus = window.__mainEvent__ ?? new HandleEmitter();
  window.__mainEvent__ = bus;
  return bus;
})();
