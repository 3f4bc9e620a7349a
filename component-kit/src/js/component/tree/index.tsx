import type { ComponentType, ReactNode } from 'react';
import type { TreeProps, WebImProps } from './types';

interface TreeComponent {
  (props: TreeProps): ReactNode;
  /** Added by the build with the messaging server's data source. Absent: hide what opens a picker. */
  WebIm?: ComponentType<WebImProps>;
}

/** The picker of people, departments and groups. */
export const Tree: TreeComponent = () => null;
