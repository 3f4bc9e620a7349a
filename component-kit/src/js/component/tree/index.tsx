import type { ComponentType } from 'react';
import type { WebImProps } from '../../tool/tree/varnet/web-im';
import { SuperDom } from '../super-dom';
import { Picker } from './picker';
import type { SourceProps, TreeProps } from './types';

/** The picker of people, departments and groups. */
export const Tree: ComponentType<TreeProps> & {
  /** Added by the build with the messaging server's data source, which whoever uses it loads first. */
  WebIm?: ComponentType<WebImProps>;
  /** Added by the build for the administration console. */
  Backstage?: ComponentType<SourceProps>;
} = SuperDom(Picker);
