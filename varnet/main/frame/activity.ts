/*
 * Tells the store and the modules on the bus whether the window is inactive, judging by page
 * visibility, focus changes and the power states that the host reports. These sources meet in
 * setInactive, so both hear the same value. watchActivity registers the listeners and returns the
 * function that undoes it. Locking and unlocking also set the user's status, and an unlock first
 * waits for the caller's `onUnlock`.
 */
import type { PowerChange } from '../../../host/channel';
import { pageIsHidden } from '../../shared/shared-utils';
import { inDesktop } from '../desktop';
import { event } from '../event/bus';
import { store } from '../store';

const WHEEL_LOCK_MS = 1000;

const AWAY = 2;
const ONLINE = 1;

/** Whether the user is away; where the state says nothing, the page's own visibility decides. */
const IS_AWAY: Partial<Record<PowerChange, boolean>> = {
  suspend: true,
  shutdown: true,
  'lock-screen': true,
};

const VISIBILITY = ['visibilitychange', 'webkitvisibilitychange'];
const DROPS = ['drop', 'dragenter', 'dragover', 'dragleave'];

declare global {
  interface Window {
    _wvq_20201112?: unknown;
  }
}

/**
 * One shared function, because removeEventListener finds a listener only by the same reference.
 */
const prevent = (event: Event): void => event.preventDefault();

function setInactive(value: boolean): void {
  store.action.mainInfo.setIsInactive(value);
  event.emit('inactiveChange', value);
}

async function reportStatus(status: number): Promise<void> {
  const answer = await store.action.userInfo.setUserStatus(status);
  if (window._wvq_20201112) console.log('setUserStatus', answer);
}

/** Follows whether somebody looks at the window. Returns a function that stops it. */
export function watchActivity(onUnlock: () => Promise<void>): () => void {
  let isWheelLocked = false;
  let hasEnded = false;
  const update = () => setInactive(pageIsHidden());

  const onWheel = () => {
    // Scrolling fires many wheel events in a row. After one request to come to the front, the
    // others are dropped for 1000 ms.
    if (!store.state.mainInfo.isInactive || isWheelLocked) return;
    void inDesktop((host) => host.comeToFront());
    isWheelLocked = true;
    setTimeout(() => {
      isWheelLocked = false;
    }, WHEEL_LOCK_MS);
  };

  const onPower = async (_: unknown, state: PowerChange) => {
    if (state === 'unlock-screen') await onUnlock();
    // The watching may have been stopped during the wait above. Going on would overwrite the state
    // that the stop function left behind.
    if (hasEnded) return;
    // Locking counts as away even if the page is still visible. `unlock-screen` has no entry, so
    // the undefined falls through to the page's visibility.
    setInactive(IS_AWAY[state] || pageIsHidden());
    if (state === 'lock-screen') await reportStatus(AWAY);
    if (state === 'unlock-screen') await reportStatus(ONLINE);
  };

  // A file dropped beside its place would replace the page.
  for (const name of DROPS) document.addEventListener(name, prevent);
  for (const name of VISIBILITY) document.addEventListener(name, update);
  window.addEventListener('blur', update);
  window.addEventListener('focus', update);
  document.addEventListener('wheel', onWheel, { passive: true });
  // Sets the state at the start, as the listeners report only later changes.
  update();
  void inDesktop((host) => host.receive('powerChange', onPower));

  return () => {
    hasEnded = true;
    for (const name of DROPS) document.removeEventListener(name, prevent);
    for (const name of VISIBILITY) document.removeEventListener(name, update);
    window.removeEventListener('blur', update);
    window.removeEventListener('focus', update);
    document.removeEventListener('wheel', onWheel);
    // Nobody follows the window from here on, so an inactive state would otherwise stay.
    setInactive(false);
    void inDesktop((host) => host.delReceive('powerChange', onPower));
  };
}
