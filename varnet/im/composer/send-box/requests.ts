import { useStable } from 'component-kit/use-stable';
import { debounce } from 'lodash-es';
import { useEffect } from 'react';
import { choosePlace } from '../../../shared/answers/here';
import { bus } from '../../../shared/page';
import { isOpening } from '../../opener/waiting';
import type { Mention, RichInput } from '../editor';
import { begin, keepBegun } from './begun';

const REEDIT_DELAY = 200;

/** What other parts of the page want to have in the message that is being written. */
export function useRequests(onMention: (member: Mention) => void): void {
  const mention = useStable(onMention);
  useEffect(() => {
    const reedit = debounce((value: RichInput) => {
      begin((editor) => editor.insertRichValue(value));
    }, REEDIT_DELAY);
    // A user who quotes, edits or mentions here stays here, even if he has asked for another
    // conversation that is still opening.
    const stay = () => {
      if (isOpening()) choosePlace();
    };
    const release = bus()?.listen({
      msgQuote({ messageData }) {
        stay();
        begin((editor) => editor.setQuote(messageData));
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
    // Inserts the message to edit before the next key, so that typed text comes behind it.
    const fillFirst = () => void reedit.flush();
    addEventListener('keydown', fillFirst, true);
    return () => {
      removeEventListener('keydown', fillFirst, true);
      reedit.cancel();
      keepBegun();
      release?.();
    };
  }, [mention]);
}
