/*
 * Gives text fields of different controls the same behaviour: label, placeholder, focus after a
 * failed check, and the limit on typing. The caller supplies two drawing functions, and isForm
 * decides which of them runs. What is typed goes through useTextControl to enter as the field's
 * new text, and comes back as the stored value with the next props.
 */
import { type ComponentProps, type ReactNode, type Ref, useId } from 'react';
import { CONSTANTS } from '../../../../shared/app-config/constants';
import { getText } from '../../../../shared/lang';
import { text } from '../../../../shared/values/read';
import { isOn } from '../card-fields';
import { type FieldProps, FieldRow, useFocusOnFailure } from './field';
import { useTextControl } from './text-control';

/**
 * Both element types at once, so that one set of props and one ref fit an input as well as a
 * textarea.
 */
type Control = HTMLInputElement & HTMLTextAreaElement;
type ControlProps = Pick<
  ComponentProps<'input'> & ComponentProps<'textarea'>,
  'id' | 'value' | 'onChange' | 'onCompositionEnd' | 'placeholder' | 'readOnly' | 'className'
> & { ref: Ref<Control> };

interface TextRowProps extends FieldProps {
  /** Letters. */
  limit?: number;
  /** The control's text, if it isn't the value itself. */
  shown?: string;
  isColumn?: boolean;
  control(props: ControlProps): ReactNode;
  /** Draws the value where it can't be changed. */
  plain(value: string): ReactNode;
}

/** A text that the user writes, in whatever control. */
export function TextRow({ limit = Infinity, control, plain, ...props }: TextRowProps) {
  const { isForm, failed, enter } = props;
  const { text: stored, hint, readonly } = props.main.input;
  const value = text(stored) ?? '';
  const id = useId();
  const ref = useFocusOnFailure<Control>(failed);
  // An empty shown must win over the value, hence ?? and not ||: a number field with the text
  // 'abc' passes ''.
  const typing = useTextControl(props.shown ?? value, limit, (typed) => enter({ text: typed }));
  const readOnly = isOn(readonly);
  const placeholder = text(hint) || getText('messageApp.placeholder', CONSTANTS.PLASEHOLDER);
  return (
    <FieldRow {...props} labelFor={id} hasLine={isForm && !readOnly}>
      {isForm
        ? control({ ...typing, id, ref, placeholder, readOnly, className: 'card-value' })
        : plain(value)}
    </FieldRow>
  );
}
