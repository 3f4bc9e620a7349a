import zxFuns from '../../../shared/host/zx-funs';
import { record } from '../../../shared/values/read';

const DENIED = 'denied';

/** Whether the page may use the device, as far as anybody knows: only a refusal is a no. */
export async function queryPermissions(device: 'microphone' | 'camera'): Promise<boolean> {
  if (zxFuns.isDesktop) {
    const access = await zxFuns.send('getMediaAccessStatus', device).catch(() => undefined);
    if (access === DENIED) return false;
  }
  try {
    const { state, status } = record(
      // Not every library of types knows these names.
      await navigator.permissions.query({ name: device as PermissionName }),
    );
    return state !== DENIED && status !== DENIED;
  } catch {
    return true;
  }
}

/**
 * The lowest versions, by parts of the user agent. Browsers also name others there: one match is
 * enough.
 */
const FLOORS: readonly [RegExp, number][] = [
  [/chrome\/(\d+)/, 67],
  [/version\/(\d+).*safari/, 11],
  [/firefox\/(\d+)/, 60],
];

/** Whether the browser is new enough for meetings. */
export function isMaxBrowser(): boolean {
  const agent = navigator.userAgent.toLowerCase();
  return FLOORS.some(([pattern, floor]) => Number(pattern.exec(agent)?.[1]) >= floor);
}
