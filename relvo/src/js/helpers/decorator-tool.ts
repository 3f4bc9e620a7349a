import type { CallHandle, Rec, Result } from '../types';
import { isRecord } from '../util/is-record';
import { errMsgTool } from './err-msg-tool';

type Operation<This, Args extends unknown[], Answer> = (this: This, ...args: Args) => Answer;

/** The outcome of an operation that threw: our own mistake, or an answer that made no sense. */
export const codeError = (): Rec => ({
  err_code: '100000000000000000000000000',
  err_msg: '代码错误',
});

async function settle(run: () => object | Promise<object>): Promise<Rec> {
  try {
    const answer: unknown = await run();
    return isRecord(answer) ? answer : codeError();
  } catch (error) {
    console.error(error);
    return codeError();
  }
}

/**
 * The marker of a facade's request operations: they settle with a result record, whatever happens,
 * and a failure carries its message for the user.
 */
export function decoratorTool(scope: string) {
  return <This, Args extends unknown[]>(
    operation: Operation<This, Args, object | Promise<object>>,
    context: ClassMethodDecoratorContext,
  ): Operation<This, Args, Promise<Result>> => {
    const addMessage = errMsgTool(scope, String(context.name));
    return async function logWrap(...args) {
      return addMessage(await settle(() => operation.apply(this, args)));
    };
  };
}

/**
 * The marker of an upload. It keeps the handle that ends it, and a failure of its promise reaches
 * the caller, who may have the half that went up.
 */
export function uploadTool(scope: string) {
  return <This, Args extends unknown[]>(
    operation: Operation<This, Args, CallHandle>,
    context: ClassMethodDecoratorContext,
  ): Operation<This, Args, CallHandle<Result>> => {
    const addMessage = errMsgTool(scope, String(context.name));
    return function logWrap(...args) {
      const upload = operation.apply(this, args);
      return Object.assign(upload.then(addMessage), {
        abort: (reason?: string) => upload.abort(reason),
      });
    };
  };
}
