const MOST_SHOWN = 99;

/** A number badge, or with `showNum` off a dot; nothing when there is nothing to count. */
export function Mark({ num = 0, showNum = true }: { num?: number | string; showNum?: boolean }) {
  const count = Number(num);
  if (!(count > 0)) return null;
  return (
    <i className={showNum ? 'mark' : 'mark not-show-num'}>
      {count > MOST_SHOWN ? `${MOST_SHOWN}+` : count}
    </i>
  );
}
