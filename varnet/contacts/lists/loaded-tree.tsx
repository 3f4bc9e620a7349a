import { Loading } from 'component-kit';
import { useStable } from 'component-kit/use-stable';
import { useEffect, useState } from 'react';
import { isResSuccess } from '../../shared/answer';
import { getText } from '../../shared/lang';
import { useLatest } from '../../shared/latest';
import { RetryLink } from '../../shared/retry-link';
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
  isOpen: boolean;
  load(): Promise<unknown>;
  /** Nobody needs it before it is opened. */
  isLazy?: boolean;
  /** Why there is nothing. */
  none: string;
}

/** A list whose first level has to be asked for. */
export function LoadedTree({ isOpen, load, isLazy = false, none, ...tree }: LoadedTreeProps) {
  const [state, setState] = useState<'loading' | 'loaded' | 'failed'>('loading');
  const latest = useLatest();
  const ask = useStable(() => {
    setState('loading');
    void latest.use(load(), (answer) => setState(isResSuccess(answer) ? 'loaded' : 'failed'));
  });
  const wasOpen = useWasOpen(isOpen);
  const isWanted = wasOpen || !isLazy;
  useEffect(() => {
    if (isWanted) ask();
  }, [isWanted, ask]);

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
}
