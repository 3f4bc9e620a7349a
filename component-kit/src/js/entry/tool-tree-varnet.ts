import { Tree } from 'component-kit';
import { Main } from '../tool/tree/varnet';
import { WebIm } from '../tool/tree/varnet/web-im';

// The picker that all screens share learns to ask the messaging server.
Tree.WebIm = WebIm;

export default Main;
export type { Source } from '../tool/tree/varnet';
export type { WebImProps } from '../tool/tree/varnet/web-im';
