/*
 * Shows a modal and turns the key of the button pressed into a promise of yes or no. The accepting
 * button stands last in the list, and its index decides the answer. The simpler notice goes
 * through the same path with a single button, and its callers may ignore the result.
 */
import { Modal, type ModalButton } from 'component-kit';
import type { ReactNode } from 'react';
import { getText } from '../../shared/lang';
import './update.css';

const MASK = '-2';
const CLOSED = '-1';

interface PromptOptions {
  title: string;
  content: ReactNode;
  /** What accepting is called. */
  action: string;
  /** Nothing but accepting is offered. */
  isEnforced?: boolean;
  closable?: boolean;
  isUncalled?: boolean;
  onAccept?(): void;
}

/** Asks the user, and resolves with whether he accepts. */
export function prompt(options: PromptOptions): Promise<boolean> {
  const { title, content, action, isEnforced, closable = true, isUncalled, onAccept } = options;
  const accept: ModalButton = { txt: action, type: 'primary' };
  const later: ModalButton = { txt: getText('update.later', '以后再说') };
  const btn = isEnforced ? [accept] : [later, accept];
  return new Promise((resolve) => {
    Modal.show({
      className: 'update-version-info-modal',
      title,
      content,
      btn,
      closable,
      isUncalled,
      onClickKey(key) {
        // Returns before resolving, so the promise stays pending and the caller goes on waiting.
        if (key === MASK || (key === CLOSED && !closable)) return false;
        // Keys are indexes as text: '1' accepts beside a later button, '0' when accepting stands
        // alone. Closing gives '-1' and so counts as declining.
        const isAccepted = key === String(btn.length - 1);
        if (isAccepted) onAccept?.();
        resolve(isAccepted);
        return undefined;
      },
    });
  });
}

/** Tells the user something that there is no choice about. */
export const tell = (content: ReactNode): Promise<boolean> =>
  prompt({
    title: getText('update.notice', '操作提示'),
    content,
    action: getText('button.know', '我知道了'),
    isEnforced: true,
  });
