import { classNames } from 'component-kit/class-names';
import { useStable } from 'component-kit/use-stable';
import { observer } from 'mobx-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { useRenewed } from '../../../shared/answers/renewal';
import { getText } from '../../../shared/lang';
import { LoadFailed } from '../../../shared/widgets/list-state';
import { Spinner } from '../../../shared/widgets/spinner';
import { ToolButton } from '../../../shared/widgets/tool-button';
import { useEscHere } from '../../esc-here';
import { trainActions } from './items';

const NEAR_END = 15;

interface Tab {
  key: string | number;
  name: string;
}

interface PanelProps {
  title: string;
  /** A link beside the tabs, for the current list. */
  link?: { text: string; onClick(): unknown };
  tabs?: readonly Tab[];
  current?: string | number;
  onTab?(key: string | number): unknown;
  isLoading?: boolean;
  /** The text of an empty list. */
  none: string;
  /** The text while the list is being filled. */
  busy?: string;
  hint?: string;
  /** The list couldn't be had. */
  hasFailed?: boolean;
  retry(): unknown;
  /** Under the last row. */
  end?: string;
  /** Asks for the next page, as long as there may be one. */
  onEnd?(): unknown;
  rows: readonly ReactNode[];
}

/** A list of messages that stands in place of the conversations. */
export const TrainPanel = observer(function TrainPanel(props: PanelProps) {
  const { title, link, tabs, current, onTab, isLoading, none, busy, hint } = props;
  const { end, onEnd, rows, hasFailed, retry } = props;
  const isEmpty = rows.length === 0;
  const list = useRef<HTMLUListElement>(null);
  const close = () => trainActions()?.close();
  useEscHere(close, 'MsgTrain');
  useRenewed('confs');
  const follow = useStable((): void => {
    if (!list.current || isLoading || isEmpty) return;
    const { scrollHeight, scrollTop, clientHeight } = list.current;
    if (scrollHeight - scrollTop - clientHeight <= NEAR_END) void onEnd?.();
  });
  // A page that doesn't fill the window can't be scrolled to its end.
  // biome-ignore lint/correctness/useExhaustiveDependencies: after each page
  useEffect(follow, [follow, rows.length]);
  return (
    <section className="train-panel" aria-label={title}>
      <div className="train-head">
        <b>{title}</b>
        <ToolButton icon="close" title={getText('button.close', '关闭')} onClick={close} />
      </div>
      {tabs && (
        <div className="cls-list-wrap">
          <div className="cls-items">
            {tabs.map(({ key, name }) => (
              <button
                key={key}
                type="button"
                className={classNames('cls-item', key === current && 'active')}
                aria-pressed={key === current}
                onClick={() => void onTab?.(key)}
              >
                {name}
              </button>
            ))}
          </div>
          {link && (
            <button
              type="button"
              className="panel-link-default"
              onClick={() => void link.onClick()}
            >
              {link.text}
            </button>
          )}
        </div>
      )}
      <ul ref={list} className="train-list" onScroll={follow} aria-busy={isLoading}>
        {rows}
        {isEmpty && !isLoading && hasFailed && (
          <li className="train-none">
            <LoadFailed retry={() => void retry()} />
          </li>
        )}
        {isEmpty && !isLoading && !hasFailed && (
          <li className="train-none">
            {hint && <small>{hint}</small>}
            {none}
          </li>
        )}
        {isLoading && (
          <li className="train-end">
            <Spinner />
            {(isEmpty && busy) || getText('msgTrain.loading', '加载中...')}
          </li>
        )}
        {!isEmpty && !isLoading && end && <li className="train-end">{end}</li>}
      </ul>
    </section>
  );
});

/** "Nothing" of what a list holds, unless there is a text of its own. */
export const noneOf = (name: string): string => getText('msgTrain.none', '没有$0的消息', [name]);
