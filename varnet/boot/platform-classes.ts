/** Marks the body with the platform, for the style sheets. */
const PAUSE_MS = 150;
const DRAG_REGION = 'app-region-drag';

const { classList } = document.body;
const bridge = window.zxBridge;

if (navigator.userAgent.toLowerCase().includes('windows')) classList.add('is-win');
if (bridge) {
  // Every desktop window has the look that began on macOS.
  classList.add('is-mac', DRAG_REGION);
  keepDragRegion();
} else {
  classList.add('is-web');
}
if (bridge?.isWindows) classList.add('is-desktop-win');
if (navigator.userAgent.includes('Linux')) classList.add('is-linux');

/** The window computes its drag region anew only when the class goes and comes back. */
function keepDragRegion(): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const refresh = () => {
    clearTimeout(timer);
    timer = setTimeout(() => {
      classList.remove(DRAG_REGION);
      setTimeout(() => classList.add(DRAG_REGION), PAUSE_MS);
    }, PAUSE_MS);
  };
  window.addEventListener('resize', refresh);
  document.addEventListener('mouseup', refresh);
}
