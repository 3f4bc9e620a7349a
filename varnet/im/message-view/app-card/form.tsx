/*
 * Lays out the fields of a card in their order and connects them to the form object. Plain fields
 * become simple items, the others get the component for their kind, with enter bound to their own
 * key and update open to the whole list. Being an observer, the component draws again when
 * observable state of the form that it has read changes.
 */
import { keepFocus } from 'component-kit/kept-focus';
import { observer } from 'mobx-react';
import { useId } from 'react';
import { text } from '../../../shared/values/read';
import type { BubbleProps } from '../item';
import { type CardField, type CardFields, isFolded, isOn, kindOf } from './card-fields';
import type { CardForm } from './card-form';
import { optionsOf } from './choosing';
import { appCardFieldTypes } from './field-types';
import type { FieldProps } from './fields/field';
import { AppCardItem } from './fields/item';

interface FormProps {
  form: CardForm;
  message: Pick<BubbleProps, 'data' | 'sessionData'>;
  linkSend: FieldProps['linkSend'];
}

/**
 * A text of its own makes a field plain even if it has a kind as well.
 */
const isPlain = (field: CardField): boolean => Boolean(text(field.main.text)) || !kindOf(field);

/** Two plain rows share a line. One that is left over has it to itself. */
function longRows(fields: CardFields): ReadonlySet<string> {
  const long = new Set<string>();
  // Counts plain fields in a row. With three of them before an input, run goes 1, 2, 3: the first
  // two share a line, and the third, odd and last, becomes long.
  let run = 0;
  fields.forEach((field, index) => {
    run = isPlain(field) ? run + 1 : 0;
    const next = fields[index + 1];
    const isLast = !next || kindOf(next) !== '';
    if (run % 2 === 1 && isLast) long.add(field.key);
  });
  return long;
}

function isDisabled(field: CardField, { fields, isForm }: CardForm): boolean {
  if (!isForm || isOn(field.input.readonly)) return true;
  // One read-only option disables its whole group, as choosing any option would change the
  // read-only one, too.
  return (
    kindOf(field) === 'radio' && optionsOf(fields, field).some(({ input }) => isOn(input.readonly))
  );
}

/** A card's fields. */
export const AppCardForm = observer(function AppCardForm({ form, message, linkSend }: FormProps) {
  // Must stay above the early return, since hooks have to run in the same order each time.
  const cardId = useId();
  const { fields, isForm, isOpen, failed } = form;
  if (fields.length === 0) return null;
  const long = longRows(fields);
  return (
    <div
      ref={isForm ? keepFocus : undefined}
      className={isForm ? 'card-form is-form' : 'card-form'}
    >
      {fields.map((main) => {
        const { key } = main;
        // The test comes after longRows, which has already counted the folded fields.
        if (isFolded(main) && !isOpen) return null;
        const aside = text(main.main.name) ?? '';
        if (isPlain(main))
          return <AppCardItem key={key} aside={aside} main={main} showLong={long.has(key)} />;
        // A kind without a component draws nothing.
        const Field = appCardFieldTypes(main);
        return (
          Field && (
            <Field
              key={key}
              aside={aside}
              main={main}
              fields={fields}
              isForm={isForm}
              message={message}
              linkSend={linkSend}
              cardId={cardId}
              disabled={isDisabled(main, form)}
              failed={failed?.key === key ? failed : undefined}
              enter={(values) => form.enter(key, values)}
              update={(change) => form.update(change)}
            />
          )
        );
      })}
    </div>
  );
});
