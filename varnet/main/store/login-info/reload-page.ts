/** Without the question that the page asks before somebody leaves it. */
export function reloadPage(): void {
  window._refresh_im_page = true;
  location.reload();
}
