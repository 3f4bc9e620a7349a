import {
  type CSSProperties,
  type MouseEvent,
  type ReactNode,
  type Ref,
  useEffect,
  useImperativeHandle,
  useRef,
  useState,
} from 'react';
import { prefixDropdown } from '../../config/prefix';
import { documentOn, type PageListeners } from '../../helpers/document-on';
import { classNames } from '../../util/class-names';
import { holdEsc, releaseEsc } from '../../util/esc';
import type { Region } from '../../util/outside';
import { PromiseClass } from '../../util/promise-class';
import { useStable } from '../../util/use-stable';
import { Floating, type Pointer } from '../floating';
import type { Placement } from '../floating/position';
import type { LayerProps } from '../super-dom';

export interface DropdownProps {
  trigger?: 'hover' | 'click' | 'contextMenu';
  placement?: Placement;
  /** Without content the overlay never shows. */
  overlay?: ReactNode;
  overlayProps?: Omit<LayerProps, 'visible'> & { className?: string; style?: CSSProperties };
  /** When given, it alone decides whether the overlay shows. */
  visible?: boolean;
  defaultVisible?: boolean;
  onVisibleChange?: (visible: boolean) => void;
  /** Keeps the drop-down off the page's Esc stack. */
  disabledEscEvt?: boolean;
  getContainer?: LayerProps['getContainer'];
  className?: string;
  style?: CSSProperties;
  onClick?: (event: MouseEvent) => void;
  onMouseEnter?: (event: MouseEvent) => void;
  onMouseLeave?: (event: MouseEvent) => void;
  onContextMenu?: (event: MouseEvent) => void;
  children?: ReactNode;
}

interface DropdownDom {
  /** Without an argument it toggles. */
  onSetOverlay(shown?: boolean): void;
  hide(): void;
}

/** What a `ref` gives: the drop-down is its member `dom`. */
export interface DropdownHandle {
  dom: DropdownDom | null;
}

type Inner = DropdownProps & { region: Region; dom: Ref<DropdownDom & PageListeners> };

/** Tells assistive software that the control inside the anchor opens something. */
function useExpanded(root: PromiseClass<HTMLElement>, shown: boolean, trigger: string): void {
  useEffect(() => {
    if (trigger !== 'click') return;
    root.promise.then((element) => {
      const control = element.querySelector('button, a, [tabindex]');
      control?.setAttribute('aria-expanded', String(shown));
    });
  }, [root, shown, trigger]);
}

function DropdownBox(props: Inner) {
  const { trigger = 'hover', placement = 'bottomLeft', overlay, overlayProps, visible } = props;
  const { defaultVisible = false, disabledEscEvt, getContainer, className, style, region } = props;
  const [overlayShow, setOverlayShow] = useState(defaultVisible);
  const wanted = useRef(defaultVisible);
  const [openedByKey, setOpenedByKey] = useState(false);
  const [mouseType, setMouseType] = useState<Pointer>({});
  const [root] = useState(() => new PromiseClass<HTMLElement>());

  const hide = useStable(() => onSetOverlay(false));
  const followEsc = useStable((shown: boolean) => {
    if (disabledEscEvt) return;
    if (shown) holdEsc(hide, 'Dropdown');
    else releaseEsc(hide, 'Dropdown');
  });
  const onSetOverlay = useStable((shown: boolean = !wanted.current) => {
    if (shown === wanted.current) return;
    props.onVisibleChange?.(shown);
    wanted.current = shown;
    setOverlayShow(shown);
    followEsc(shown);
  });

  useImperativeHandle(props.dom, () => ({
    onSetOverlay,
    hide,
    documentOnClick: (_event, contains) => contains || hide(),
    documentOnContextMenu(event, contains) {
      if (!contains) hide();
      else if (trigger === 'contextMenu') event.preventDefault();
    },
  }));

  useEffect(() => {
    if (wanted.current) followEsc(true);
    return () => followEsc(false);
  }, [followEsc]);
  // Each redraw of the owner makes the drop-down the newest on the Esc stack again.
  const drawn = useRef(props);
  useEffect(() => {
    if (drawn.current !== props && props.visible !== undefined) followEsc(props.visible);
    drawn.current = props;
  }, [props, followEsc]);

  const shown = visible ?? overlayShow;
  // The caret stays where it is if the overlay belongs to a text field (Esc doesn't close it then),
  // or if only the passing mouse has opened it.
  const leavesCaret = disabledEscEvt || (trigger === 'hover' && !openedByKey);
  const first = openedByKey ? '[role=menuitem]' : '[role=menu]';
  const takesFocus = leavesCaret ? undefined : first;
  useExpanded(root, shown, trigger);

  const [attach] = useState(() => (element: HTMLDivElement) => {
    root.resolve(element);
    return region.add(element);
  });

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the control inside it takes the keys
    <div
      ref={attach}
      className={classNames(prefixDropdown, className)}
      style={style}
      onMouseEnter={(event) => {
        props.onMouseEnter?.(event);
        if (trigger === 'hover') onSetOverlay(true);
      }}
      onMouseLeave={(event) => {
        if (trigger === 'hover') hide();
        props.onMouseLeave?.(event);
      }}
      onClick={(event) => {
        // Enter and Space cause a click, too. For a drop-down that opens on hover, they are the
        // only way for the keyboard.
        const isByKey = event.detail === 0;
        setOpenedByKey(isByKey);
        if (trigger === 'click' || (trigger === 'hover' && isByKey)) onSetOverlay();
        else hide();
        props.onClick?.(event);
      }}
      onContextMenu={(event) => {
        // A negative button means the keyboard: Shift+F10 or the menu key.
        setOpenedByKey(event.button < 0);
        if (trigger === 'contextMenu') onSetOverlay(true);
        const { clientX, clientY, target, currentTarget } = event;
        const onAnchor = target instanceof Node && currentTarget.contains(target);
        if (onAnchor) setMouseType({ clientX, clientY });
        props.onContextMenu?.(event);
      }}
      onKeyDown={(event) => {
        if (!shown || !takesFocus || event.key !== 'Tab') return;
        hide();
        event.preventDefault();
      }}
    >
      {props.children}
      <Floating
        {...overlayProps}
        className={classNames(`${prefixDropdown}--overlay`, overlayProps?.className)}
        visible={shown}
        getContainer={getContainer}
        placement={trigger === 'contextMenu' ? 'mouse' : placement}
        parentDom={root.promise}
        mouseType={mouseType}
        takesFocus={takesFocus}
      >
        {overlay}
      </Floating>
    </div>
  );
}

/** Shows an overlay, usually a `Menu`, next to its own content. */
export const Dropdown = documentOn(['onClick', 'onContextMenu'])<DropdownProps, DropdownDom>(
  DropdownBox,
);
