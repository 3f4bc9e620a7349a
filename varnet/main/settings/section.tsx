import { Checkbox } from 'component-kit';
import { type ReactNode, useId } from 'react';

interface SectionProps {
  title: ReactNode;
  /** Explains the whole section. */
  tip?: string;
  /** Stands above the choices. */
  note?: ReactNode;
  /** Does something with all of them; stands under the heading. */
  link?: { text: string; onClick: () => unknown };
  children: ReactNode;
}

/** One heading of the preferences, with what belongs under it beside it. */
export function Section({ title, tip, note, link, children }: SectionProps) {
  const titleId = useId();
  return (
    <section className="settings-section" aria-labelledby={titleId} title={tip}>
      <div>
        <h3 id={titleId}>{title}</h3>
        {link && (
          <button type="button" className="panel-link-default" onClick={() => void link.onClick()}>
            {link.text}
          </button>
        )}
      </div>
      <div>
        {note && <p className="hint">{note}</p>}
        {children}
      </div>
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
