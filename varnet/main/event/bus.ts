import type { PageBus } from '../../shared/page/page-events';
import { HandleEmitter } from './handle-emitter';

/** The one bus on which the page's modules tell each other what happened. */
export const event: PageBus = (() => {
  const bus: PageBus = window.__mainEvent__ ?? new HandleEmitter();
  window.__mainEvent__ = bus;
  return bus;
})();
