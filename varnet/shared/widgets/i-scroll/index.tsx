import './i-scroll.css';
import { classNames } from 'component-kit/class-names';
import { type HTMLAttributes, type UIEvent, useRef, useState } from 'react';
import { useLatest } from '../../answers/latest';
import { getText } from '../../lang';
import { loadingImage } from '../toast';

interface IScrollProps extends HTMLAttributes<HTMLDivElement> {
  /** There is nothing more to load. */
  noReuest?: boolean;
  /** Pixels from the bottom at which loading starts. */
  offset?: number;
  /** Offers more, or says that nothing is left. */
  showFooter?: boolean;
  /** Loads the next page. */
  onScrollToBottom?(): Promise<unknown>;
}

/** A list that loads more as the user reaches its end. */
export function IScroll({
  className,
  noReuest = false,
  offset = 15,
  showFooter = false,
  onScrollToBottom,
  onScroll,
  children,
  ...others
}: IScrollProps) {
  const [loading, setLoading] = useState(false);
  /** A ref, since the next scroll event may come before the list is drawn again. */
  const isBusy = useRef(false);
  const latest = useLatest();

  const load = () => {
    if (!onScrollToBottom || isBusy.current) return;
    const answer: unknown = onScrollToBottom();
    if (!(answer instanceof Promise)) {
      console.warn(
        '[To 前端开发者] iScroll 组件配置中的 onScrollToBottom 必须返回一个 Promise 实例，否则可能滚动加载死循环。',
      );
      return;
    }
    const setBusy = (busy: boolean) => {
      isBusy.current = busy;
      setLoading(busy);
    };
    setBusy(true);
    const done = answer.catch((error) => console.error(error));
    latest.use(done, () => setBusy(false));
  };

  const follow = (event: UIEvent<HTMLDivElement>) => {
    onScroll?.(event);
    const { scrollHeight, clientHeight, scrollTop } = event.currentTarget;
    if (!noReuest && scrollHeight - clientHeight - scrollTop <= offset) load();
  };

  return (
    <div
      {...others}
      className={classNames('scroll', className, loading && 'iscroll-loading')}
      onScroll={follow}
    >
      {children}
      {loading && (
        <p className="panel-iscroll-loading">
          <img src={loadingImage} alt="" />
          {getText('list.loading', '加载中...')}
        </p>
      )}
      {!loading && showFooter && noReuest && (
        <p className="panel-iscroll-ft">{getText('list.end', '---- 已没有更多 ---')}</p>
      )}
      {!loading && showFooter && !noReuest && (
        <button type="button" className="panel-iscroll-ft load-more" onClick={load}>
          {getText('list.more', '---- 加载更多 ---')}
        </button>
      )}
    </div>
  );
}
