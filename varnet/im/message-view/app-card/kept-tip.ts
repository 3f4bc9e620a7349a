import { onPageEvent } from 'component-kit/outside';
import { requestTip } from '../../../shared/widgets/request-tip';

/** Tells the user something until he clicks anywhere. */
export function keptTip(errMsg: string): void {
  requestTip.show({ errMsg, errStatus: 'error', keep: true });
  const close = requestTip.getRequest();
  // The click that has caused the hint is still bubbling, and would close it.
  setTimeout(() => {
    const stop = onPageEvent('click', () => {
      stop();
      close?.();
    });
  });
}
