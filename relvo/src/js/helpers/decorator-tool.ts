import type { CallHandle, Rec, Result } from '../types';
import { isRecord } from '../util/is-record';
import { errMsgTool } from './err-msg-tool';

/** The outcome of an operation that threw: our own mistake, or an answer that made no sense. */
export const codeError = (): Rec => ({
  err_code: '100000000000000000000000000',
  err_msg: '代码错误',
});

/**
 * Names an operation. Its messages are looked up by this name, so a test checks that it is that of
 * the member.
 */
const named = <Operation extends object>(name: string, operation: Operation): Operation =>
  Object.defineProperty(operation, 'name', { value: name });

/**
 * Makes the request operations of a facade: they settle with a result record, whatever happens, and
 * a failure carries its message for the user.
 *
 *     const go = decoratorTool('group');
 *     class Group extends Socket {
 *       readonly GoQuitGroup = go('GoQuitGroup', quitGroup);
 *     }
 */
export function decoratorTool(scope: string) {
  return <Args extends unknown[]>(
    name: string,
    operation: (...args: Args) => object | Promise<object>,
  ) => {
    const addMessage = errMsgTool([scope, name]);
    const go = async (...args: Args): Promise<Result> => {
      let answer: unknown;
      try {
        answer = await operation(...args);
      } catch (error) {
        console.error(error);
      }
      return addMessage(isRecord(answer) ? answer : codeError());
    };
    return named(name, go);
  };
}

/**
 * Makes an upload operation. It keeps the handle that ends it, and a failure of its promise reaches
 * the caller, who may have the half that went up.
 */
export function uploadTool(scope: string) {
  return <Args extends unknown[]>(name: string, operation: (...args: Args) => CallHandle) => {
    const addMessage = errMsgTool([scope, name]);
    const go = (...args: Args): CallHandle<Result> => {
      const upload = operation(...args);
      return Object.assign(upload.then(addMessage), {
        abort: (reason?: string) => upload.abort(reason),
      });
    };
    return named(name, go);
  };
}
