import {
  type CSSProperties,
  type HTMLAttributes,
  type MouseEvent,
  type ReactElement,
  type ReactNode,
  type SyntheticEvent,
  useContext,
  useEffect,
  useId,
  useRef,
  useState,
} from 'react';
import { pageWord } from '../../config/page';
import { prefixButton, prefixModal, prefixScrollbar } from '../../config/prefix';
import { LeavingContext } from '../../util/animate';
import { classNames } from '../../util/class-names';
import { holdEsc } from '../../util/esc';
import { keepTabInside, STOPS, useFocusInside } from '../../util/focus';
import { useStable } from '../../util/use-stable';
import { Button, type ButtonProps } from '../button';
import { Icon } from '../icon';
import { Mask } from '../mask';
import { type LayerProps, SuperDom } from '../super-dom';

export interface ModalButton extends Omit<ButtonProps, 'onClick' | 'children' | 'ref'> {
  txt?: ReactNode;
  /** Wins over `txt`. */
  text?: ReactNode;
  key?: string;
}

/**
 * Told how the user ends a dialog: "-1" close icon or Esc, "-2" mask, else the number of the button.
 * No answer leaves the decision to the dialog; any other closes it when true, and at once when it is
 * a promise.
 */
export type OnClickKey = (
  key: string,
  event: SyntheticEvent | undefined,
  close: boolean,
) => unknown;

interface ModalMaskProps {
  className?: string;
  style?: CSSProperties;
  opacity?: number | string;
  onClick?: (event: MouseEvent<HTMLDivElement>) => void;
}

export interface ModalProps
  extends Omit<HTMLAttributes<HTMLDivElement>, 'title' | 'content'>,
    LayerProps {
  /** A text goes into the standard head; an element or null stands in place of the whole head. */
  title?: ReactNode;
  closable?: boolean;
  maskClosable?: boolean;
  btn?: readonly ModalButton[] | null;
  footer?: ReactElement | null;
  onClickKey?: OnClickKey | null;
  maskProps?: ModalMaskProps;
  /**
   * The dialog opens by itself, not by the user's action: it doesn't take the focus, or an Enter,
   * from a user who is typing.
   */
  isUncalled?: boolean;
  /** The body, when opened by a call. */
  content?: ReactNode;
}

const FIELD = `.${prefixModal}--body :is(input, textarea):not([readonly], [type=checkbox], [type=radio])`;
const FOOTER = `.${prefixModal}--footer`;
const DANGER = `.${prefixButton}--danger`;

/**
 * What gets the focus: the first field of a form; in a question the main button, but never one that
 * does harm.
 */
function firstIn(box: HTMLElement): HTMLElement | null {
  const field = box.querySelector<HTMLElement>(FIELD);
  if (field || box.querySelector(`.${prefixModal}--body :is(${STOPS})`)) return field;
  const harmless = box.querySelector<HTMLElement>(`${FOOTER} button:not(${DANGER})`);
  if (box.querySelector(`${FOOTER} ${DANGER}`)) return harmless;
  return box.querySelector<HTMLElement>(`${FOOTER} .${prefixButton}--primary`) ?? harmless;
}

const standardButtons = (): ModalButton[] => [
  { txt: pageWord('button', 'no', '取消') },
  { txt: pageWord('button', 'yes', '确定'), type: 'primary' },
];

/**
 * The owner's `visible` holds until the dialog closes itself, and again from the owner's next
 * redraw on.
 */
function useVisible(props: ModalProps): [boolean, (visible: boolean) => void] {
  const [drawn, setDrawn] = useState({ props, visible: Boolean(props.visible) });
  const current = drawn.props === props ? drawn : { props, visible: Boolean(props.visible) };
  if (current !== drawn) setDrawn(current);
  return [current.visible, (visible) => setDrawn({ props, visible })];
}

function DialogMask(props: {
  visible: boolean;
  maskProps?: ModalMaskProps;
  onClick: (event: MouseEvent) => void;
  children: ReactNode;
}) {
  const { visible, maskProps, onClick, children } = props;
  const pressedInBox = useRef(false);
  return (
    <Mask
      {...maskProps}
      visible={visible}
      className={classNames(prefixScrollbar, maskProps?.className)}
      onMouseDown={(event) => {
        pressedInBox.current = event.target !== event.currentTarget;
        // A press on the mask must not take the focus out of the dialog.
        if (!pressedInBox.current) event.preventDefault();
      }}
      onClick={(event) => {
        // If the user selects text in the dialog and lets go over the mask, the browser reports a
        // click on the mask.
        if (pressedInBox.current) return;
        maskProps?.onClick?.(event);
        onClick(event);
      }}
    >
      {children}
    </Mask>
  );
}

function CloseIcon({ onClick }: { onClick: (event: SyntheticEvent) => void }) {
  return (
    <Icon
      type="close"
      className={`${prefixModal}--close`}
      role="button"
      tabIndex={0}
      aria-label={pageWord('button', 'close', '关闭')}
      onClick={onClick}
      onKeyDown={(event) => {
        if (event.key !== 'Enter' && event.key !== ' ') return;
        event.preventDefault();
        onClick(event);
      }}
    />
  );
}

function Buttons(props: {
  btn: readonly ModalButton[] | null;
  onClick: (key: string, event: SyntheticEvent, close: boolean) => void;
}) {
  const { btn, onClick } = props;
  if (!btn) return null;
  return (
    <div className={`${prefixModal}--footer`}>
      {btn.map(({ txt, text = txt, key: _key, ...button }, index) => (
        <Button
          {...button}
          // biome-ignore lint/suspicious/noArrayIndexKey: a button is known by its place
          key={index}
          onClick={(event) => onClick(String(index), event, !(button.loading || button.disabled))}
        >
          {text}
        </Button>
      ))}
    </div>
  );
}

function Dialog(props: ModalProps) {
  const {
    title = '',
    closable = true,
    maskClosable = false,
    className,
    btn = standardButtons(),
    footer,
    onClickKey,
    maskProps,
    isUncalled,
    rdom,
    children,
    onClick,
    visible: _visible,
    content: _content,
    getContainer: _getContainer,
    animProps: _animProps,
    ...others
  } = props;
  const [visible, setVisible] = useVisible(props);
  const box = useRef<HTMLDivElement>(null);
  const titleId = useId();

  const end = useStable((key: string, event?: SyntheticEvent, close: boolean = true) => {
    let closes = close && (key !== '-2' || maskClosable);
    try {
      const answer = onClickKey?.(key, event, close);
      if (answer !== undefined) closes = Boolean(answer);
    } catch (error) {
      console.error(error);
    }
    if (!closes) return;
    setVisible(false);
    rdom?.remove();
  });

  const leaving = useContext(LeavingContext);
  const active = visible && !leaving;
  useEffect(() => {
    if (active) return holdEsc(() => end('-1'), 'Modal');
  }, [active, end]);
  useFocusInside(box, visible, firstIn, isUncalled);

  const hasHead = title !== null && typeof title !== 'object';
  return (
    <DialogMask visible={visible} maskProps={maskProps} onClick={(event) => end('-2', event)}>
      <div
        role="dialog"
        aria-modal
        aria-labelledby={hasHead ? titleId : undefined}
        {...others}
        ref={box}
        tabIndex={-1}
        className={classNames(className, prefixModal)}
        onClick={(event) => {
          onClick?.(event);
          event.stopPropagation();
        }}
        onKeyDown={(event) => {
          others.onKeyDown?.(event);
          keepTabInside(event);
          const { key, target, currentTarget } = event;
          // A user who goes on typing hasn't noticed the dialog yet. Its button loses the focus, so
          // that the next space or Enter doesn't press it.
          const isTyping = key.length === 1 && key !== ' ';
          if (isTyping && target instanceof Element && target.closest(FOOTER))
            currentTarget.focus();
        }}
      >
        {hasHead ? (
          <div className={`${prefixModal}--head`}>
            <div id={titleId} className={`${prefixModal}--title`}>
              {title}
            </div>
            {closable && <CloseIcon onClick={(event) => end('-1', event)} />}
          </div>
        ) : (
          title
        )}
        <div className={`${prefixModal}--body ${prefixScrollbar}`}>{children}</div>
        {footer || (footer !== null && <Buttons btn={btn} onClick={end} />)}
      </div>
    </DialogMask>
  );
}

export const DialogLayer = SuperDom(Dialog);
