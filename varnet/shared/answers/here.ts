/**
 * Where the user is: one token for the whole page, whichever module asks. Code that waits for an answer may
 * then open, move, scroll, close or focus something, or show a dialog, only if the user is still where
 * he asked.
 *
 *   choosePlace();                      // in the click itself, never after an `await`: he goes elsewhere,
 *                                       // and what was asked for before moves him no more
 *   const isStillHere = fromHere();     // before an `await`, for what belongs to where he is
 *   const answer = await ask();
 *   if (isStillHere()) show(answer);
 *
 * Code that only stores an answer needs neither. Late dialogs ask `handsFree`, which also tells whether the
 * user has begun to write. A component that shows only as long as the user stays can ask while it renders:
 * the answer is observable.
 */
import { type IObservableValue, observable, runInAction, untracked } from 'mobx';
import { loginText } from '../page';
import type { StillCounts } from './latest';

declare global {
  var __zxPlace__: IObservableValue<object> | undefined;
}

/** The modules of the page have a copy of this file each, and the first that asks makes the token. */
function place(): IObservableValue<object> {
  globalThis.__zxPlace__ ??= observable.box({}, { deep: false });
  return globalThis.__zxPlace__;
}

/** Answers later whether the user is still where he is now. */
export function fromHere(): StillCounts {
  const [here, user] = untracked(() => [place().get(), loginText('uid')]);
  return () => place().get() === here && loginText('uid') === user;
}

/** The user chooses where to be. Answers whether he is still there, for what opens late. */
export function choosePlace(): StillCounts {
  runInAction(() => place().set({}));
  return fromHere();
}
