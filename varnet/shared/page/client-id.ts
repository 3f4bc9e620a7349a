import { v4 } from 'uuid';
import { local } from './storage';

export { getUuid } from '../values/uuid';

const KEY = 'bridge_umid';

/** The id of this installation, made at its first start. */
export function deviceUmid(): string {
  const known = local.get<string>(KEY);
  if (known) return known;
  const id = v4();
  local.set(KEY, id);
  return id;
}
