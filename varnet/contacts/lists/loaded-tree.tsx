import { Loading } from 'component-kit';
import { useStable } from 'component-kit/use-stable';
import { observer } from 'mobx-react';
import { useEffect, useState } from 'react';
import { isResSuccess } from '../../shared/answers/answer';
import { useLatest } from '../../shared/answers/latest';
import { overdue } from '../../shared/answers/overdue';
import { getText } from '../../shared/lang';
import { RetryLink } from '../../shared/widgets/retry-link';
import { useSeenLine } from '../line';
import { ContactsTree, type ContactsTreeProps } from '../tree';

/** What the left column tells each of its lists. */
export interface ListProps {
  title: string;
  isOpen: boolean;
  /** Id of whatever the right half shows. */
  targetId?: string;
}

/** Becomes true with the first opening, and stays so: a list that is closed keeps its place. */
export function useWasOpen(isOpen: boolean): boolean {
  const [wasOpen, setWasOpen] = useState(isOpen);
  if (isOpen && !wasOpen) setWasOpen(true);
  return isOpen || wasOpen;
}

interface LoadedTreeProps extends ContactsTreeProps {
  load(): Promise<unknown>;
  /** Whether the list is loaded only when it is opened. */
  isLazy?: boolean;
  /** The text of an empty list. */
  none: string;
}

/** A list whose first level has to be asked for. Once it is there, it stays until there is a newer one. */
export const LoadedTree = observer(function LoadedTree(props: LoadedTreeProps) {
  const { load, isLazy = false, none, ...tree } = props;
  const { isOpen } = tree;
  const [state, setState] = useState<'loading' | 'loaded' | 'failed'>('loading');
  const latest = useLatest();
  const ask = useStable(() => {
    const keepLoaded = (other: typeof state) => (old: typeof state) =>
      old === 'loaded' ? old : other;
    setState(keepLoaded('loading'));
    void overdue.ask(`contacts ${tree.label}`, async () => {
      const counts = latest.start();
      const answer = await load();
      if (counts()) setState(isResSuccess(answer) ? 'loaded' : keepLoaded('failed'));
      return answer;
    });
  });
  const wasOpen = useWasOpen(isOpen);
  const isWanted = wasOpen || !isLazy;
  const line = useSeenLine(isOpen);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another line makes it old
  useEffect(() => {
    if (isWanted) ask();
  }, [isWanted, line, ask]);

  if (!wasOpen) return null;
  if (state === 'loading') return <Loading wrapperClassName="contacts-state" />;
  if (state === 'failed') {
    return (
      <p className="contacts-state" role="alert">
        {getText('contactsLeft.failed', '加载失败')}
        <RetryLink onClick={ask} />
      </p>
    );
  }
  return tree.items.length > 0 ? (
    <ContactsTree {...tree} />
  ) : (
    <p className="contacts-state">{none}</p>
  );
});
