/*
 * Gives access to what storage still holds, such as the password, the account name, the server
 * address and the credentials, read afresh through the storage helpers at each call.
 */
import { action } from 'mobx';
import { local, session } from '../../../shared/page/storage';
import { keepPassword, readCredentials, readPassword } from './credentials';

/** What is still known when the page starts anew. */
export function kept() {
  return {
    setPassword: action('存储password', (password: string | null) => keepPassword(password)),
    getPassword: action('获取password', (): string | null => readPassword()),
    // `pwd` is an empty text here; the kept password comes from `getPassword`.
    getUnamePwd: () => ({ pwd: '', uname: local.get<string>('uname') ?? '' }),
    setServerIp: action('存储服务Ip', (address: string) => local.set('serverIp', address)),

    getStorage: action('获取浏览器存储信息', () => ({
      ...readCredentials(),
      serverIp: local.get<string>('serverIp'),
      token: session.get<string>('token'),
      offline: session.get<boolean>('offline'),
    })),
  };
}
