import { isEqual } from 'lodash-es';
import { list } from '../../../shared/values/read';
import { type CardField, type CardFields, enteredIn, isOn, kindOf, withInput } from './card-fields';
import { filesOf, isUploading, withFiles } from './card-files';
import { isSingle, withChosen, withOption } from './choosing';

/**
 * The fields of a changed card, with the keys that they had before. A field of the same kind in the
 * same place is the same one with another label.
 */
export function withKnownKeys(next: CardFields, before: CardFields): CardFields {
  const keysOf = (fields: CardFields) => new Set(fields.map(({ key }) => key));
  const [now, then] = [keysOf(next), keysOf(before)];
  return next.map((field, index) => {
    const known = before[index];
    const isSame = known !== undefined && kindOf(known) === kindOf(field);
    return isSame && !now.has(known.key) && !then.has(field.key)
      ? { ...field, key: known.key }
      : field;
  });
}

/** Data fields first: their options fill other fields, which the user may have changed since. */
const byPrecedence = (a: CardField, b: CardField): number =>
  Number(kindOf(b) === 'datapicker') - Number(kindOf(a) === 'datapicker');

/**
 * The fields of a changed card, with what the user has entered since `before` in those that the app
 * still asks for.
 */
export function withEntries(next: CardFields, now: CardFields, before: CardFields): CardFields {
  const stored = new Map(before.map((field) => [field.key, enteredIn(field)]));
  const open = new Set(next.filter(({ input }) => !isOn(input.readonly)).map(({ key }) => key));
  const isEntered = (field: CardField): boolean =>
    isUploading(field) || !isEqual(enteredIn(field), stored.get(field.key));
  const entered = now.filter((field) => open.has(field.key) && isEntered(field));
  return entered.toSorted(byPrecedence).reduce((fields, field) => {
    const [kind, value] = [kindOf(field), enteredIn(field)];
    if (kind === 'radio') return isOn(value) ? withChosen(fields, field.key) : fields;
    if (kind === 'filepicker') return withFiles(fields, field.key, () => filesOf(field));
    const [option] = kind === 'datapicker' && isSingle(field) ? list(value) : [];
    if (option !== undefined) return withOption(fields, field.key, option);
    return withInput(fields, field.key, { [kind]: value });
  }, next);
}
