import { loginAddress, loginText } from '../../shared/page';

declare global {
  interface Window {
    /** Where the organisation's pages lie, for who works on them. */
    _h5AppHost?: string;
  }
}

/** A page of the organisation's own, about a group. */
export function groupPage(path: string, group: string): string {
  const base = window._h5AppHost || loginAddress('web_fed');
  const about = new URLSearchParams({
    group_id: group,
    uid: loginText('uid'),
    cid: loginText('cid'),
  });
  return `${base}/fed/${path}/?${about}`;
}
