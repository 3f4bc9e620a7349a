import { useStable } from 'component-kit/use-stable';
import { debounce } from 'lodash-es';
import { useEffect } from 'react';
import { bus } from '../../../shared/page';
import type { MessageRecord } from '../../../shared/types';
import type { Mention, RichInput } from '../editor';

const REEDIT_DELAY = 200;

/** What other parts of the page want to have in the message that is being written. */
export function useRequests(onMention: (member: Mention) => void): void {
  const mention = useStable(onMention);
  useEffect(() => {
    const reedit = debounce((value: RichInput) => {
      window._msgInputCom?.insertRichValue(value);
    }, REEDIT_DELAY);
    const listeners = {
      msgQuote: ({ messageData }: { messageData: MessageRecord }) =>
        window._msgInputCom?.setQuote(messageData),
      msgReedit: reedit,
      msgAtSelected: mention,
    };
    for (const [name, listener] of Object.entries(listeners)) bus()?.on(name, listener);
    // What is typed at once comes behind the text that is to be changed, not into it.
    const fillFirst = () => void reedit.flush();
    addEventListener('keydown', fillFirst, true);
    return () => {
      removeEventListener('keydown', fillFirst, true);
      reedit.cancel();
      for (const [name, listener] of Object.entries(listeners)) bus()?.off(name, listener);
    };
  }, [mention]);
}
