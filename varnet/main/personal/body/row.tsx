import type { ReactNode } from 'react';
import { ToolButton } from '../../../shared/widgets/tool-button';

interface RowProps {
  label: string;
  /** Where the value lies in the profile, and the group that it stands in: marks for style sheets. */
  path?: string;
  group?: string;
  children: ReactNode;
}

export const Row = ({ label, path, group, children }: RowProps) => (
  <div data-key={path} data-group={group}>
    <dt>{label}</dt>
    <dd>{children}</dd>
  </div>
);

export const EditButton = ({ title, onClick }: { title: string; onClick(): void }) => (
  <ToolButton icon="iconbianjiqunming" title={title} onClick={onClick} />
);

/** A word that does something, in place of a value. */
export const LinkButton = ({ children, onClick }: { children: ReactNode; onClick(): void }) => (
  <button type="button" className="panel-link-default" onClick={onClick}>
    {children}
  </button>
);
