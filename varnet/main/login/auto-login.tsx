/*
 * Refreshes the earlier login once on mounting and shows the loading sign unless that ends in
 * networkErr or err. After such a failure the desktop client keeps trying by itself. In a browser
 * a hidden page alerts and reloads, while a visible one leaves it to the button. In either, the
 * return of the network starts a series of tries, and a try that is answered with success or
 * refusal reloads the page.
 */
import { Button, Loading } from 'component-kit';
import { observer } from 'mobx-react';
import { useEffect, useState } from 'react';
import { isResSuccess } from '../../shared/answers/answer';
import { Latest, useLatest } from '../../shared/answers/latest';
import { packConfig } from '../../shared/app-config';
import { getText } from '../../shared/lang';
import { pageIsHidden } from '../../shared/shared-utils';
import { inDesktop } from '../desktop';
import { store } from '../store';
import { isRefusal } from '../store/login-info/answer';
import { reloadPage } from '../store/login-info/reload-page';

const RETRY_DELAY = 15_000;
const ONLINE_DELAY = 2000;
const MOST_RETRIES = 100;

type Failure = 'networkErr' | 'err';

const textOf = (failure: Failure): string =>
  failure === 'networkErr'
    ? getText('loginPage.networkErr', '网络不可用，请检查您的网络设置。')
    : getText('loginPage.autoFailed', '自动登录失败，请刷新页面重试。');

/**
 * tellFailure may have set the dock icon to its error form, so it is put back before the page
 * goes.
 */
function reload(): void {
  void inDesktop((host) => host.setDockIcon('def'));
  reloadPage();
}

/** Tries again and again until the server answers, and gives up after a while. */
class Retries {
  #timer: ReturnType<typeof setTimeout> | undefined;
  #failed = 0;
  readonly #latest = new Latest();

  start(delay: number): void {
    // At most one timer waits at a time, so a restart during a pause replaces the planned try and
    // doesn't add a second.
    clearTimeout(this.#timer);
    // The timer is still set at 100 failures, which makes 101 tries: at 15 seconds each, a little
    // over 25 minutes plus the time of the answers.
    if (this.#failed > MOST_RETRIES) return;
    this.#timer = setTimeout(() => this.#try(delay), delay);
  }

  /**
   * A field with an arrow function, so that adding and removing the listener use the same function
   * and this stays bound. Clearing the count also revives a series that had given up; its tries
   * then follow at 2 seconds, as #try hands its delay on.
   */
  restart = (): void => {
    this.#failed = 0;
    this.start(ONLINE_DELAY);
  };

  stop(): void {
    clearTimeout(this.#timer);
    this.#latest.stop();
  }

  #try(delay: number): void {
    void this.#latest.use(store.action.loginInfo.getRefreshToken(), (answer) => {
      // After a refusal, too, the page starts anew: its login page says why, and lets the user log
      // in.
      if (answer !== 'relogin' && (isResSuccess(answer) || isRefusal(answer))) {
        reload();
        return;
      }
      // A relogin counts as a failed try, like an answer that is neither success nor refusal.
      this.#failed += 1;
      this.start(delay);
    });
  }
}

function tellFailure(failure: Failure, retries: Retries): void {
  if (packConfig.isDesktop) {
    void inDesktop((host) => {
      void host.setDockIcon('err');
      if (pageIsHidden()) void host.dockBounce('informational');
    });
    retries.start(RETRY_DELAY);
  } else if (pageIsHidden()) {
    // The alert holds the script, so the reload waits until the user has closed it.
    alert(textOf(failure));
    reload();
  }
}

/** Logs in with what an earlier login left. */
export const AutoLogin = observer(function AutoLogin() {
  const [failure, setFailure] = useState<Failure>();
  const latest = useLatest();

  useEffect(() => {
    const retries = new Retries();
    void latest.use(store.action.loginInfo.refresh(), (result) => {
      if (result !== 'networkErr' && result !== 'err') return;
      // Listened to only after a failure; removing a listener that was never added does no harm.
      window.addEventListener('online', retries.restart);
      tellFailure(result, retries);
      setFailure(result);
    });
    return () => {
      window.removeEventListener('online', retries.restart);
      retries.stop();
    };
  }, [latest]);

  return (
    <div className="login-auto" role="status">
      {failure ? (
        <>
          <p>{textOf(failure)}</p>
          <Button type="primary" onClick={reload}>
            {failure === 'networkErr'
              ? getText('button.retry', '重试')
              : getText('button.refresh', '刷新')}
          </Button>
        </>
      ) : (
        <Loading tip={getText('loginPage.refresh')} />
      )}
    </div>
  );
});
