import { loginText } from '../../../shared/page';

/** What is asked of the file server: the file, and which form of it. */
export interface FileQuery {
  fid: string;
  preview?: unknown;
  image_type?: unknown;
  [field: string]: unknown;
}

const FORMS = ['preview', 'image_type'];

/** Each form of a file has an address of its own. */
export function cacheKey(query: FileQuery): string {
  const forms = FORMS.filter((name) => name in query).map((name) => query[name]);
  return [query.fid, ...forms].join('_');
}

/** The address at which a file lies as long as somebody is logged in. */
export function directAddress(fid: string, params: Record<string, unknown>): string {
  const prefix = loginText('imgUrlPrefix');
  if (!prefix) return '';
  params.uid = loginText('uid');
  const query = Object.entries(params).filter(([name]) => name !== 'fid');
  // Ids come with messages, and may hold anything.
  const encoded = query.map(([name, value]) => `&${name}=${encodeURIComponent(String(value))}`);
  return prefix + encodeURIComponent(fid) + encoded.join('');
}
