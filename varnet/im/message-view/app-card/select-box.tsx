/*
 * Draws a button with the current text that opens a menu of options below a shared wrapper. It
 * doesn't remember a choice: onChange reports value and label, and the caller has to pass both
 * back, as value marks the option in the menu while defaultValue is the text on the button. Only
 * the open state and the list's width are kept here.
 */
import { Dropdown, type DropdownHandle, Menu } from 'component-kit';
import { classNames } from 'component-kit/class-names';
import { onPageEvent } from 'component-kit/outside';
import { type Ref, useEffect, useRef, useState } from 'react';
import { SvgIcon } from '../../../shared/widgets/svg-icon';

interface SelectOption {
  value: string;
  label: string;
}

interface SelectBoxProps {
  id?: string;
  /** The text to show. */
  defaultValue?: string;
  /** Shown where there is nothing else. */
  placeholder?: string;
  /** What is chosen. */
  value?: string;
  options: readonly SelectOption[];
  onChange?(value: string, label: string): void;
  ref?: Ref<HTMLButtonElement>;
}

/** A box that opens a list of choices. */
export function SelectBox(props: SelectBoxProps) {
  const { id, defaultValue, placeholder, value, options, onChange, ref } = props;
  const [isOpen, setOpen] = useState(false);
  // Measured anew whenever the list is shown or hidden, so that it is as wide as the box even
  // after the layout has changed.
  const [width, setWidth] = useState(0);
  const box = useRef<HTMLDivElement>(null);
  const list = useRef<DropdownHandle>(null);

  // The list doesn't follow the box, which goes with what scrolls around it.
  useEffect(() => {
    // Listens only while the list is open; what onPageEvent returns takes the listener away on
    // closing or unmounting.
    if (!isOpen) return;
    return onPageEvent('scroll', ({ target }) => {
      // Only scrolling in something that contains the box moves it. Scrolling elsewhere, as in the
      // list's own options, leaves the list open.
      const isAround = target instanceof Node && target.contains(box.current);
      if (isAround) list.current?.dom?.hide();
    });
  }, [isOpen]);

  return (
    <div ref={box} className="select-box">
      <Dropdown
        ref={list}
        trigger="click"
        overlayProps={{ className: 'select-list', style: { width } }}
        onVisibleChange={(isShown) => {
          setWidth(box.current?.clientWidth ?? 0);
          setOpen(isShown);
        }}
        overlay={
          <Menu>
            {options.map((option) => (
              <Menu.Item
                key={option.value}
                activ={option.value === value}
                // The list closes by itself with any click in it.
                onClick={() => onChange?.(option.value, option.label)}
              >
                {option.label}
              </Menu.Item>
            ))}
          </Menu>
        }
      >
        <button type="button" id={id} ref={ref} className={classNames(isOpen && 'is-open')}>
          <span className={classNames('one-line', !defaultValue && 'is-placeholder')}>
            {defaultValue || placeholder}
          </span>
          <SvgIcon type="xiala" />
        </button>
      </Dropdown>
    </div>
  );
}
