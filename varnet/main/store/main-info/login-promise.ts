import { debounce } from 'lodash-es';
import type { MsgTrainAction } from '../msg-train';
import type { Navigation } from './navigation';

type LoginInfo = ReadonlyMap<string, unknown>;

/** What other modules wait on until somebody is logged in, or isn't. */
export class LoginPromise {
  promise: Promise<LoginInfo | false> = Promise.resolve(false);
  resolve: ((value: LoginInfo | false) => void) | undefined;
  readonly start: (value: LoginInfo | false) => void;

  constructor(
    train: Pick<MsgTrainAction, 'initMsgTrain'>,
    navs: Pick<Navigation, 'setVantryNavUrl'>,
  ) {
    this.start = debounce((value: LoginInfo | false) => {
      if (!value) return;
      train.initMsgTrain();
      navs.setVantryNavUrl(value);
    }, 500);
  }

  /** Promises handed out before settle together with the new one. */
  readonly reset = (): void => {
    const earlier = this.resolve;
    this.promise = new Promise((resolve) => {
      this.resolve = (value) => {
        this.start(value);
        earlier?.(value);
        resolve(value);
      };
    });
  };
}
