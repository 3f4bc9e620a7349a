import { operations } from './operations';

/** Unread messages in the notification area of Windows. This build has no message box yet. */
export function msgBoxOperations() {
  return operations({
    _initMsgBox(): void {},
    setMsgBoxConversations(): void {},
  });
}
