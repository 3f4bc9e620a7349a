import { table } from '../../../shared/values/read';
import { type CardField, kindOf } from './card-fields';

/** What is true of a kind of field, apart from how it looks. */
interface FieldRules {
  /** Whether the app can demand a value before the card is sent. */
  canBeMust?: true;
  /** Whether the app is told that the option was not chosen. */
  isChoice?: true;
}

const withRules = <Kind extends string>(
  rules: Record<Kind, FieldRules>,
): Record<Kind, FieldRules> => rules;

/** Every kind of field that a card can have. */
const fieldKinds = withRules({
  text: { canBeMust: true },
  radio: { isChoice: true },
  checkbox: { isChoice: true },
  link: {},
  combox: { canBeMust: true },
  datepicker: { canBeMust: true },
  filepicker: { canBeMust: true },
  userpicker: {},
  complexpicker: {},
  datapicker: { canBeMust: true },
});

export type FieldKind = keyof typeof fieldKinds;

const known = table<FieldRules>(fieldKinds);

/** An app may send kinds that this client doesn't know. */
export const rulesOf = (field: CardField): FieldRules => known[kindOf(field)] ?? {};
