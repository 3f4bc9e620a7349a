import { loginAddress, loginText } from '../../shared/page';

declare global {
  interface Window {
    /** Another address for the organisation's pages, for their developers. */
    _h5AppHost?: string;
  }
}

/** The address of one of the organisation's pages about a group. */
export function groupPage(path: string, group: string): string {
  const base = window._h5AppHost || loginAddress('web_fed');
  const about = new URLSearchParams({
    group_id: group,
    uid: loginText('uid'),
    cid: loginText('cid'),
  });
  return `${base}/fed/${path}/?${about}`;
}
