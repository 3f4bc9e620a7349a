import { getText } from '../../../shared/lang';
import { foldGroupId } from '../../../shared/records';
import type { SessionView } from '../../store/views';

const MOST = 99;

export const isQuiet = ({ id, isCall }: SessionView): boolean =>
  Number(isCall) === 1 || id === foldGroupId;

export const isAtMe = ({ flags }: SessionView): boolean => Number(flags?.at) === 1;

/** The number in the badge. A muted conversation that mentions the user counts as 1. */
export function countOf(row: SessionView): number {
  const isCalled = isAtMe(row) && isQuiet(row) && row.id !== foldGroupId;
  return isCalled ? 1 : Number(row.mark) || 0;
}

/** A number for what wants to be seen, a dot for the rest. */
export function Badge({ row }: { row: SessionView }) {
  const count = countOf(row);
  if (count <= 0) return null;
  const title = getText('sessionList.unread', '有$0条未读消息', [count]);
  const isDot = row.id === foldGroupId || (isQuiet(row) && !isAtMe(row));
  if (isDot) return <span className="mark ses-mark-dot" title={title} />;
  return (
    <span className="mark ses-mark-num" title={title}>
      {count > MOST ? `${MOST}+` : count}
    </span>
  );
}
