import { local } from '../../shared/page/storage';
import { getCurrTs } from '../../shared/shared-utils';
import type { SensitiveConf } from '../../shared/types';

interface Offence {
  uid: string;
  sensitiveConf: SensitiveConf;
  /** Whether the message held a word that the organisation doesn't want. */
  saybad: boolean;
}

const EACH = '1';
const RUN = '2';

const seconds = (value: unknown): number => Number(value) || 0;

/**
 * For how many seconds the user still may not write. By the organisation's rules, either each
 * unwanted word mutes him, or only `trigger_times` of them in quick succession.
 */
export function checkSensitivePunishment({ uid, sensitiveConf, saybad }: Offence): number {
  const { punishment_type: type, punishment_conf: conf = {} } = sensitiveConf;
  if (type !== EACH && type !== RUN) return 0;
  const key = `shutup-${uid}`;
  const [last, count] = String(local.get(key) ?? '')
    .split(',')
    .map(seconds);
  const block = seconds(conf.block_seconds);
  const now = getCurrTs();
  const since = now - (last ?? 0);
  if (!saybad && since > block) {
    local.remove(key);
    return 0;
  }
  const goesOn = since <= seconds(conf.trigger_seconds);
  const times = type === RUN && saybad ? (goesOn ? (count ?? 0) + 1 : 1) : (count ?? 0);
  local.set(key, `${saybad ? now : last},${times}`);
  const isMuted = type === EACH || times >= seconds(conf.trigger_times);
  return isMuted ? Math.max(block - (saybad ? 0 : since), 0) : 0;
}
