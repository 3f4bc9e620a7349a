/** If the page is still empty this long after a script error, it is loaded anew. */
const PATIENCE_MS = 2000;
/** Reloading may not help. After this many tries, the page says what the user can do. */
const MOST_RELOADS = 2;
/** After this long, the start counts as a success, and the tries begin at 0 again. */
const SOUND_AFTER_MS = 60_000;

const KEY = 'reloadsOfBlankPage';

const isBlank = (): boolean => !document.getElementById('app-main')?.hasChildNodes();

window.addEventListener('error', () => {
  setTimeout(() => {
    // Several errors ask for one reload.
    if (!isBlank() || window._refresh_im_page) return;
    const reloads = Number(sessionStorage.getItem(KEY));
    if (reloads >= MOST_RELOADS) return document.documentElement.classList.add('has-failed');
    sessionStorage.setItem(KEY, String(reloads + 1));
    window._refresh_im_page = true;
    location.reload();
  }, PATIENCE_MS);
});

setTimeout(() => {
  if (!isBlank()) sessionStorage.removeItem(KEY);
}, SOUND_AFTER_MS);
