/** A page that a script error has left empty is loaded anew. */
const PATIENCE_MS = 2000;

window.addEventListener('error', () => {
  setTimeout(() => {
    if (document.getElementById('app-main')?.hasChildNodes()) return;
    window._refresh_im_page = true;
    location.reload();
  }, PATIENCE_MS);
});
