/*
 * Hands `WebIm` to `offerPickers` as the module loads; `Main` is the only value exported, with two
 * types beside it.
 */
import { offerPickers } from '../tool/tree/offer-pickers';
import { Main } from '../tool/tree/varnet';
import { WebIm } from '../tool/tree/varnet/web-im';

offerPickers({ WebIm });

export default Main;
export type { Source } from '../tool/tree/varnet';
export type { WebImProps } from '../tool/tree/varnet/web-im';
