import '../../../shared/widgets/switch-button/switch-button.css';
import { classNames } from 'component-kit/class-names';
import { type ReactNode, useState } from 'react';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { ToolButton } from '../../../shared/widgets/tool-button';

interface SwitchRowProps {
  title: string;
  note?: string;
  /** As it is stored. It may follow later than the user's choice. */
  checked: boolean;
  /** Answers false when the choice was refused: the switch then goes back. */
  onChange(checked: boolean): Promise<boolean>;
}

/** The user's choice shows at once, and until the stored value changes. */
export function useChoice<Value>(stored: Value, save: (value: Value) => Promise<boolean>) {
  const [choice, setChoice] = useState<{ value: Value; instead: Value }>();
  const isNewest = choice?.instead === stored;
  // If somebody else changes the stored value later, that one counts.
  if (choice && !isNewest) setChoice(undefined);
  const value = choice && isNewest ? choice.value : stored;
  const choose = async (next: Value): Promise<void> => {
    const mine = { value: next, instead: stored };
    setChoice(mine);
    if (!(await save(next))) setChoice((newest) => (newest === mine ? undefined : newest));
  };
  return [value, choose] as const;
}

export function SwitchRow({ title, note, checked, onChange }: SwitchRowProps) {
  const [isOn, choose] = useChoice(checked, onChange);
  return (
    <button
      type="button"
      className="setting-row"
      role="switch"
      aria-checked={isOn}
      onClick={() => void choose(!isOn)}
    >
      <span>
        {title}
        {note && <small>{note}</small>}
      </span>
      <span className={classNames('switch-wrap', isOn && 'switch-wrap-checked')} />
    </button>
  );
}

interface LinkRowProps {
  title: string;
  onClick(): void;
}

/** Opens something. */
export const LinkRow = ({ title, onClick }: LinkRowProps) => (
  <button type="button" className="setting-row" onClick={onClick}>
    <span>{title}</span>
    <SvgIcon type="iconjiantou" />
  </button>
);

interface ValueRowProps {
  title: string;
  value?: ReactNode;
  hint?: string;
  /** What the button does, and its icon. */
  action: string;
  icon: string;
  onClick(): void;
}

/** Tells something that can be changed, or copied. */
export const ValueRow = ({ title, value, hint, action, icon, onClick }: ValueRowProps) => (
  <div className="setting-row">
    <span>{title}</span>
    <span className="setting-value one-line" title={hint}>
      {value}
    </span>
    <ToolButton icon={icon} className="mini" title={action} onClick={onClick} />
  </div>
);
