import type { PickerItem as KitItem } from 'component-kit';

/** An entry of the people picker with what the server says of it, from which it gets its tag. */
export interface PickerItem extends KitItem {
  /** "1": a contact outside the organisation. */
  is_external_user?: string;
  is_one_company?: string;
  isPublicGroup?: boolean;
  isDeptGroup?: boolean;
  path?: Pick<KitItem, 'itemType'>[];
}
