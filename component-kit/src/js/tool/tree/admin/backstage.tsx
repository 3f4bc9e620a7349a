import type { SourceProps } from 'component-kit';
import { SourceTree } from '../wrapper';
import * as management from './pc-management';

/** The picker fed by the administration console. */
export const Backstage = (props: SourceProps) => <SourceTree {...props} api={management} />;
