import type { ReactNode } from 'react';
import { loadingDelay } from '../../app-config/constants';
import { text } from '../../values/read';
import { type ToastCloser, toast } from '../toast';
import { type ErrType, hasErrorTexts, reqErrorTable } from './req-error-table';

export { isResSuccess } from '../../answers/answer';
export { type ErrType, reqErrorTable } from './req-error-table';

interface RequestTipOptions {
  errCode?: string | number;
  /** The operation, whose text for the code is taken when there is no `errMsg`. */
  errType?: ErrType;
  errMsg?: ReactNode;
  errStatus?: keyof typeof toast;
  /** Seconds. */
  duration?: number;
  /** The server's own reason, put in brackets. */
  subMsg?: string;
  /** Stay until somebody closes it. */
  keep?: boolean;
  /** Close the module's last result first. */
  once?: boolean;
}

let closeLast: ToastCloser | undefined;

const isKind = (status: unknown): status is keyof typeof toast =>
  typeof status === 'string' && Object.hasOwn(toast, status);

/** Tells the user how a request went. */
function show({
  errCode,
  errType,
  errMsg,
  errStatus,
  duration,
  subMsg,
  keep = false,
  once = true,
}: RequestTipOptions): void {
  if (once) closeLast?.();
  const code = text(errCode) ?? '';
  const fromTable = !errMsg && errType && hasErrorTexts(errType);
  const told = fromTable ? reqErrorTable.error(code, errType) : { errMsg, errStatus };
  if (!told?.errMsg) return;
  const status = told.errStatus || (code === '0' ? 'success' : 'error');
  const kind = isKind(status) ? status : 'error';
  closeLast = toast[kind]({
    content: (
      <>
        {told.errMsg}
        {subMsg && `（${subMsg}） `}
      </>
    ),
    animate: true,
    duration: keep ? undefined : duration || loadingDelay,
  });
}

/** The module's last result on screen; other modules have their own. */
export const requestTip = {
  show,
  getRequest: (): ToastCloser | undefined => closeLast,
  setRequest(): void {
    closeLast?.();
    closeLast = undefined;
  },
};
