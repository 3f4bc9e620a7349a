import './tabs.css';
import { classNames } from 'component-kit/class-names';
import {
  Children,
  isValidElement,
  type KeyboardEvent,
  type ReactElement,
  type ReactNode,
  type UIEventHandler,
  useId,
  useState,
} from 'react';

interface TabPaneProps {
  title?: ReactNode;
  /** Hears the scrolling of the pane's body. */
  onScroll?: UIEventHandler<HTMLDivElement>;
  children?: ReactNode;
}

/** One pane of `Tabs`, which draws its title and its body. */
export function TabPane(_props: TabPaneProps): ReactNode {
  return null;
}

interface TabsProps {
  /** The place of a pane, from 1. Another value switches the tab. */
  defaultActiveKey?: number;
  /** Called with the place of the pane that the user has chosen. */
  callback?(place: number): void;
  children?: ReactNode;
}

const isPane = (child: ReactNode): child is ReactElement<TabPaneProps> => isValidElement(child);

const STEPS: Readonly<Record<string, number>> = { ArrowRight: 1, ArrowLeft: -1 };

function moveByKey(event: KeyboardEvent<HTMLElement>): void {
  const step = STEPS[event.key];
  const tabs = [...event.currentTarget.querySelectorAll<HTMLElement>('[role=tab]')];
  const at = tabs.findIndex((tab) => tab.matches(':focus'));
  if (!step || at < 0) return;
  const next = tabs[(at + step + tabs.length) % tabs.length];
  next?.focus();
  next?.click();
}

/** Panes of which one shows. A pane is built when it is first shown, and stays. */
export function Tabs({ defaultActiveKey, callback, children }: TabsProps) {
  const [{ wanted, current, shown }, setState] = useState(() => {
    const first = (defaultActiveKey ?? 1) - 1;
    return { wanted: defaultActiveKey, current: first, shown: [first] };
  });
  const show = (index: number) =>
    setState({ wanted: defaultActiveKey, current: index, shown: [...shown, index] });
  if (defaultActiveKey !== wanted) show((defaultActiveKey ?? current + 1) - 1);

  const id = useId();
  const panes = Children.toArray(children).filter(isPane);
  return (
    <div className="tabs-box">
      <div className="tabs-pane-head" role="tablist" onKeyDown={moveByKey}>
        {panes.map(({ key, props }, index) => (
          <button
            key={key}
            type="button"
            id={`${id}${index}`}
            className={classNames('item-title', index === current && 'active')}
            role="tab"
            aria-selected={index === current}
            tabIndex={index === current ? 0 : -1}
            onClick={() => {
              show(index);
              callback?.(index + 1);
            }}
          >
            {props.title}
          </button>
        ))}
      </div>
      <div className="tabs-pane-body">
        {panes.map(({ key, props }, index) => (
          <div
            key={key}
            className={classNames('item-content', index === current && 'active')}
            role="tabpanel"
            aria-labelledby={`${id}${index}`}
            onScroll={props.onScroll}
          >
            {shown.includes(index) && props.children}
          </div>
        ))}
      </div>
    </div>
  );
}
Tabs.TabPane = TabPane;
