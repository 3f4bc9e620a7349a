/*
 * Chooses the React component that draws a card field. The field's kind decides, except for a
 * text, where `childtype` picks among four components, and a missing or empty `childtype` counts
 * as '0', the one-line input. A kind or `childtype` without an entry gives undefined, so a caller
 * must be ready to draw nothing.
 */
import type { ComponentType } from 'react';
import { table, text } from '../../../shared/values/read';
import { type CardField, kindOf } from './card-fields';
import type { FieldKind } from './field-kinds';
import { AppCardCheckbox } from './fields/checkbox';
import { AppCardCombox } from './fields/combox';
import { DataPickerField } from './fields/data-picker';
import { DatePickerField } from './fields/date-picker';
import type { FieldProps } from './fields/field';
import { FilePickerField } from './fields/file-picker';
import { AppCardInput } from './fields/input';
import { AppCardLink } from './fields/link';
import { AppCardNumber } from './fields/number';
import { PeoplePickerField } from './fields/people-picker';
import { AppCardRadio } from './fields/radio';
import { AppCardStyledText } from './fields/styled-text';
import { AppCardTextarea } from './fields/textarea';

type Field = ComponentType<FieldProps>;

/** A text by its `childtype`. */
const texts = table<Field>({
  0: AppCardInput,
  1: AppCardTextarea,
  2: AppCardNumber,
  3: AppCardStyledText,
});

/**
 * The `satisfies` clause ties this table to `FieldKind`: a kind added there without a component
 * here no longer compiles. Text is left out because `texts` serves it.
 */
const others = table<Field>({
  radio: AppCardRadio,
  checkbox: AppCardCheckbox,
  link: AppCardLink,
  combox: AppCardCombox,
  datepicker: DatePickerField,
  filepicker: FilePickerField,
  userpicker: PeoplePickerField,
  complexpicker: PeoplePickerField,
  datapicker: DataPickerField,
} satisfies Record<Exclude<FieldKind, 'text'>, Field>);

/** What each kind of field looks like. One that the client doesn't know isn't shown. */
export const appCardFieldTypes = (field: CardField): Field | undefined =>
  kindOf(field) === 'text' ? texts[text(field.input.childtype) || '0'] : others[kindOf(field)];
