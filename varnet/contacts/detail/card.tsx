/*
 * Draws the card for a chosen entry: a head with picture, name and tag, then rows of label and
 * value, then buttons. Body and footer appear only when they have something to hold.
 */
import type { ReactNode } from 'react';
import { CardArt } from '../../shared/widgets/card-art';

interface DetailCardProps {
  picture: ReactNode;
  name: string;
  tag?: ReactNode;
  /** Label and value; what has no value isn't shown. */
  rows?: readonly (readonly [label: string, value: ReactNode])[];
  /** Buttons. */
  children?: ReactNode;
}

/** Whatever is chosen shows as the same kind of card that people have. */
export function DetailCard({ picture, name, tag, rows = [], children }: DetailCardProps) {
  // Drops every falsy value, so a plain 0 or an empty text hides its row. Labels serve as keys
  // below and must differ within a card.
  const told = rows.filter(([, value]) => value);
  return (
    <section className="panel-personal inline" aria-label={name}>
      <header className="personal-head">
        <CardArt />
        <div className="personal-picture">{picture}</div>
        <h3 title={name}>
          <span className="one-line">{name}</span>
          {tag}
        </h3>
      </header>
      {told.length > 0 && (
        <div className="personal-body">
          <dl className="detail-rows aligned">
            {told.map(([label, value]) => (
              <div key={label}>
                <dt>{label}</dt>
                <dd>{value}</dd>
              </div>
            ))}
          </dl>
        </div>
      )}
      {children && <footer className="personal-foot">{children}</footer>}
    </section>
  );
}
