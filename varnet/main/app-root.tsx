import { observer } from 'mobx-react';
import { packConfig } from '../shared/app-config';
import { MainFrame } from './frame/main-frame';
import { AutoLogin } from './login/auto-login';
import { LoginPage } from './login/login-page';
import { store } from './store';
import { ClientUpdater } from './update';
import { WindowCloseBar } from './window-close-bar';

function LoginScreen() {
  // Only read again when the token changes: a running login changes the stored credentials, and the
  // screen must not switch meanwhile.
  const { refreshToken } = store.action.loginInfo.getStorage();
  return <div className="app-box">{refreshToken ? <AutoLogin /> : <LoginPage />}</div>;
}

/** Shows the screen that fits: the main frame while somebody is logged in, else a way in. */
export const AppRoot = observer(function AppRoot() {
  const token = store.state.loginInfo.loginInfo.get('token');
  return (
    <>
      {packConfig.isWindows && <WindowCloseBar canMaximize={Boolean(token)} />}
      {packConfig.isDesktop && <ClientUpdater />}
      {token ? <MainFrame /> : <LoginScreen />}
    </>
  );
});
