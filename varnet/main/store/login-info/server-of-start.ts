import { local, session } from '../../../shared/page/storage';
import { clearCredentials, keepPassword } from './credentials';

const BEGUN = 'serverOfStart';

const withoutScheme = (address: string): string => address.replace(/^https?:\/\//, '');

/**
 * A client that was started for a server turns to that one, whatever was typed into its login page
 * before. A reload isn't a start.
 */
export function turnToServerOfStart(address = window.versions?.server): void {
  if (!address || session.get(BEGUN)) return;
  session.set(BEGUN, true);
  const typed = local.get<string>('serverIp');
  local.set('serverIp', address);
  if (!typed || withoutScheme(typed) === withoutScheme(address)) return;
  // The stored credentials belong to the other server, and this one must not get them.
  clearCredentials();
  void keepPassword(null);
}
