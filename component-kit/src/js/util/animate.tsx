import {
  Children,
  Component,
  createContext,
  isValidElement,
  type ReactElement,
  type ReactNode,
  useContext,
  useLayoutEffect,
  useRef,
} from 'react';
import { RegionContext } from './outside';
import { useStable } from './use-stable';

export interface AnimationEnd {
  key: string;
  type: 'enter' | 'leave';
}

/** Each property goes from its second value to its first on entering, and back on leaving. */
export interface AnimConfig {
  opacity?: [number, number];
  /** In pixels, or as a length. */
  translateY?: [number | string, number | string];
}

export interface AnimateSettings {
  animConfig?: AnimConfig;
  /** Milliseconds. */
  duration?: number;
  /** Of the element around each child. */
  className?: string;
  onEnd?: (end: AnimationEnd) => void;
}

interface Props extends AnimateSettings {
  /** Keyed elements. One that is taken away stays until it has left. */
  children?: ReactNode;
  /** Tells of a child that has just been taken away whether it goes without animation. */
  leavesAtOnce?: (key: string) => boolean;
}

interface Item {
  key: string;
  element: ReactElement;
  leaving: boolean;
}

interface State {
  items: Item[];
}

/** True for what is fading away: it still shows, but takes no part any more. */
export const LeavingContext = createContext(false);

const FADE: AnimConfig = { opacity: [1, 0] };
const DURATION = 450;

/** The new children, with the old ones that are missing among them kept in their places. */
function merge(before: Item[], children: ReactNode): Item[] {
  const merged: Item[] = [];
  Children.forEach(children, (element) => {
    if (isValidElement(element)) {
      merged.push({ key: String(element.key), element, leaving: false });
    }
  });
  const present = new Set(merged.map(({ key }) => key));
  before.forEach((item, index) => {
    if (present.has(item.key)) return;
    const previous = before[index - 1]?.key;
    const place = merged.findIndex(({ key }) => key === previous) + 1;
    merged.splice(place, 0, { ...item, leaving: true });
  });
  return merged;
}

/** Fades or slides keyed children in and out, and tells when each has arrived or gone. */
export class Animate extends Component<Props, State> {
  override state: State = { items: [] };

  static getDerivedStateFromProps({ children }: Props, { items }: State): State {
    return { items: merge(items, children) };
  }

  #end(end: AnimationEnd): void {
    if (end.type === 'leave') {
      this.setState(({ items }) => ({ items: items.filter(({ key }) => key !== end.key) }));
    }
    this.props.onEnd?.(end);
  }

  override render(): ReactNode {
    const { animConfig = FADE, duration = DURATION, className, leavesAtOnce } = this.props;
    return this.state.items.map(({ key, element, leaving }) => (
      <AnimatedItem
        key={key}
        leaving={leaving}
        config={animConfig}
        duration={leaving && leavesAtOnce?.(key) ? 0 : duration}
        className={className}
        onEnd={() => this.#end({ key, type: leaving ? 'leave' : 'enter' })}
      >
        {element}
      </AnimatedItem>
    ));
  }
}

interface ItemProps {
  leaving: boolean;
  config: AnimConfig;
  duration: number;
  className?: string;
  onEnd: () => void;
  children: ReactElement;
}

function frame({ opacity, translateY }: AnimConfig, side: 0 | 1): Keyframe {
  const shift = translateY?.[side];
  return {
    ...(opacity && { opacity: opacity[side] }),
    ...(shift !== undefined && {
      transform: `translateY(${typeof shift === 'number' ? `${shift}px` : shift})`,
    }),
  };
}

/**
 * Moves the child itself and not the element around it, which would form a layer of its own and push
 * a dialog below the page for as long as it fades.
 */
function play(element: Element | null | undefined, { leaving, config, duration }: ItemProps) {
  const still = globalThis.matchMedia?.('(prefers-reduced-motion: reduce)').matches;
  return element?.animate?.([frame(config, leaving ? 0 : 1), frame(config, leaving ? 1 : 0)], {
    duration: still ? 0 : duration,
    easing: 'cubic-bezier(0.2, 0, 0, 1)',
    fill: leaving ? 'forwards' : 'none',
  });
}

function AnimatedItem(props: ItemProps) {
  const { leaving, className, children } = props;
  const region = useContext(RegionContext);
  const box = useRef<HTMLDivElement>(null);
  const start = useStable(() => {
    const animation = play(box.current?.firstElementChild, props);
    const timer = setTimeout(end, props.duration);
    return () => {
      animation?.cancel();
      clearTimeout(timer);
    };
  });
  const end = useStable(props.onEnd);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of direction starts anew
  useLayoutEffect(start, [leaving]);
  useLayoutEffect(() => region?.add(box.current), [region]);
  return (
    <div ref={box} className={className} inert={leaving}>
      <LeavingContext value={leaving}>{children}</LeavingContext>
    </div>
  );
}
