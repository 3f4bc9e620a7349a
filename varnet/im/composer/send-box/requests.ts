import { useStable } from 'component-kit/use-stable';
import { debounce } from 'lodash-es';
import { useEffect } from 'react';
import { choosePlace } from '../../../shared/answers/here';
import { bus } from '../../../shared/page';
import { isOpening } from '../../opener/waiting';
import type { Mention, RichInput } from '../editor';

const REEDIT_DELAY = 200;

/** What other parts of the page want to have in the message that is being written. */
export function useRequests(onMention: (member: Mention) => void): void {
  const mention = useStable(onMention);
  useEffect(() => {
    const reedit = debounce((value: RichInput) => {
      window._msgInputCom?.insertRichValue(value);
    }, REEDIT_DELAY);
    // Who answers a message here waits for nobody else. What he reads here may still be on its way.
    const stay = () => {
      if (isOpening()) choosePlace();
    };
    const release = bus()?.listen({
      msgQuote({ messageData }) {
        stay();
        window._msgInputCom?.setQuote(messageData);
      },
      msgReedit(value) {
        stay();
        reedit(value);
      },
      msgAtSelected(member) {
        stay();
        mention(member);
      },
    });
    // What is typed at once comes behind the text that is to be changed, not into it.
    const fillFirst = () => void reedit.flush();
    addEventListener('keydown', fillFirst, true);
    return () => {
      removeEventListener('keydown', fillFirst, true);
      reedit.cancel();
      release?.();
    };
  }, [mention]);
}
