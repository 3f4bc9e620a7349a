import { classNames } from 'component-kit/class-names';
import { type ReactNode, type RefObject, useEffect, useRef } from 'react';
import type { Rec } from '../../../../shared/values/read';
import type { BubbleProps } from '../../item';
import { type CardField, type CardFields, isOn } from '../card-fields';

/** What every field of a form is handed. */
export interface FieldProps {
  /** Its label. */
  aside: string;
  main: CardField;
  /** All fields of the card. */
  fields: CardFields;
  /** Whether the card can be filled in. Otherwise it only shows what was entered. */
  isForm: boolean;
  /** Nothing can be chosen. */
  disabled: boolean;
  /** Set when the field can't be sent as it is: another record each time the user is told. */
  failed?: object;
  /** Changes what the field holds. */
  enter(values: Rec): void;
  /** Changes any fields. */
  update(change: (fields: CardFields) => CardFields): void;
  /** Presses the card's button for a link without an address. */
  linkSend(button: Rec): void;
  message: Pick<BubbleProps, 'data' | 'sessionData'>;
  /** Tells the card's groups of options from those of others on the page. */
  cardId: string;
}

/** Two lines never show more characters. */
const MOST = 600;

/** A text of two lines, the whole of which shows under the pointer. */
export function TwoLines({ children = '' }: { children?: string }) {
  const shown = children.slice(0, MOST);
  return (
    <span className="card-two-lines" title={shown}>
      {shown}
    </span>
  );
}

interface RowProps extends Pick<FieldProps, 'aside' | 'main' | 'failed'> {
  /** The id of the control that the label belongs to. */
  labelFor?: string;
  className?: string;
  /** The label stands above, and only where there is one. */
  isColumn?: boolean;
  hasLine?: boolean;
  isRequired?: boolean;
  children: ReactNode;
}

/** A line of the form: the label, and what belongs to it. */
export function FieldRow(props: RowProps) {
  const { aside, main, failed, labelFor, className, children } = props;
  const { isColumn = false, hasLine = true, isRequired = isOn(main.input.must) } = props;
  return (
    <div
      className={classNames(
        'card-row',
        className,
        isColumn && 'is-column',
        !hasLine && 'no-line',
        failed && 'has-error',
      )}
    >
      {(aside || !isColumn) && (
        <label className="card-label" htmlFor={labelFor}>
          {isRequired && <b className="must">*</b>}
          <TwoLines>{aside}</TwoLines>
        </label>
      )}
      {children}
    </div>
  );
}

/** Focuses the control, or the one inside it, when its value can't be sent. */
export function useFocusOnFailure<Control extends HTMLElement>(
  failed?: object,
): RefObject<Control | null> {
  const control = useRef<Control>(null);
  useEffect(() => {
    if (!failed) return;
    const inner = control.current?.querySelector('input');
    (inner ?? control.current)?.focus();
  }, [failed]);
  return control;
}
