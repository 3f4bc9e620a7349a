/*
 * Hands `Backstage` to `offerPickers` on loading, and exports it beside the management module's
 * named exports.
 */
import { Backstage } from '../tool/tree/admin/backstage';
import { offerPickers } from '../tool/tree/offer-pickers';

offerPickers({ Backstage });

export * from '../tool/tree/admin/pc-management';
export { Backstage };
