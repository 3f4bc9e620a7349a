import { Checkbox } from 'component-kit';
import { type ReactNode, useId } from 'react';

/** One heading of the preferences, with what belongs under it beside it. */
export function Section({ title, children }: { title: ReactNode; children: ReactNode }) {
  const titleId = useId();
  return (
    <section className="settings-section" aria-labelledby={titleId}>
      <h3 id={titleId}>{title}</h3>
      <div>{children}</div>
    </section>
  );
}

interface CheckLineProps {
  checked: boolean;
  title?: string;
  /** Stands behind the label. */
  note?: ReactNode;
  onClick: () => unknown;
  children: ReactNode;
}

/** A preference that is on or off. It shows what holds, not what was clicked. */
export function CheckLine({ checked, title, note, onClick, children }: CheckLineProps) {
  return (
    <label className="settings-line" title={title}>
      <Checkbox checked={checked} onChange={() => void onClick()} />
      <span>
        {children}
        {note && <small>{note}</small>}
      </span>
    </label>
  );
}
