import { loginText } from '../../../shared/page';
import {
  type ConfirmAnswer,
  type ConfirmOptions,
  confirmDialog,
} from '../../../shared/widgets/dialogs';
import { requestTip } from '../../../shared/widgets/request-tip';
import type { MeetingPerson } from '.';

/** Shows a text for a moment. An empty one isn't shown. */
export const showErrorMsg = (
  errMsg: string | undefined,
  errStatus: 'success' | 'warning' | 'error' = 'error',
): void => requestTip.show({ errMsg, errStatus });

/** Above the meeting's window. */
export const ABOVE_MEETING = 9400;

export const showConfirm = (options: ConfirmOptions): Promise<ConfirmAnswer> =>
  confirmDialog({ zIndex: ABOVE_MEETING, ...options });

/** A field of the login, the user's id unless told otherwise. */
export const getCurrUid = (field = 'uid'): string => loginText(field);

export const ownPerson = (): MeetingPerson => ({
  uid: getCurrUid(),
  avatar_url: getCurrUid('avatarUrl'),
  name: getCurrUid('name'),
});
