import { type ReactNode, useSyncExternalStore } from 'react';
import { prefixMessage } from '../../config/prefix';
import { Animate, type AnimConfig } from '../../util/animate';
import { Icon } from '../icon';
import { ShowDom } from '../super-dom';
import { Notices } from './notices';

export interface MessageOptions {
  content?: ReactNode;
  /** Seconds, 3 by default; 0 and null keep the toast until it is closed. */
  duration?: number | null;
  /** Called once the toast has gone. */
  onClose?: () => void;
  /** Seconds until it shows. */
  delay?: number;
}

export interface MessageCloser {
  /** The toast goes at once; with a true value it slides out and its `onClose` doesn't run. */
  (quiet?: boolean): void;
  /** Starts the toast's time anew. */
  refresh(): void;
}

const SLIDE: AnimConfig = { opacity: [1, 0], translateY: [0, '-100%'] };
const SLIDE_MS = 450;

function Notification({ notices }: { notices: Notices }) {
  const shown = useSyncExternalStore(notices.subscribe, notices.shown);
  return (
    <div className={`${prefixMessage}-modal-warp`} role="status">
      <Animate
        className={`${prefixMessage}-notice-wrap`}
        animConfig={SLIDE}
        duration={SLIDE_MS}
        leavesAtOnce={notices.leavesAtOnce}
        onEnd={({ key, type }) => {
          if (type === 'leave') notices.gone(key);
        }}
      >
        {shown.map(({ key, content }) => (
          <div key={key} className={`${prefixMessage}-notice`}>
            {content}
          </div>
        ))}
      </Animate>
    </div>
  );
}

/** All toasts of the page share one list, which stays. */
let list: { notices: Notices; host: ShowDom } | undefined;

function openList() {
  const notices = new Notices();
  const host = new ShowDom();
  host.init(<Notification notices={notices} />);
  return { notices, host };
}

let count = 0;

const kinds = {
  success: 'success',
  error: 'error',
  warning: 'warning',
  info: null,
  none: null,
} as const;

const notice =
  (kind: keyof typeof kinds) =>
  ({ content = '', duration = 3, delay = 0, onClose }: MessageOptions): MessageCloser => {
    list ??= openList();
    const { notices, host } = list;
    // Moves the list to the end of the page, above everything that was opened since the last toast.
    if (notices.shown().length === 0) document.body.append(host.dom);
    count += 1;
    const key = String(count);
    const glyph = kinds[kind];
    notices.notice({
      key,
      duration: duration ?? 0,
      delay,
      onClose,
      content: (
        <>
          {glyph && (
            <Icon
              type={glyph}
              className={`${prefixMessage}-notice-icon ${prefixMessage}-notice-${kind}`}
            />
          )}
          <div>{content}</div>
        </>
      ),
    });
    const close = (quiet?: boolean) =>
      quiet ? notices.removeNotice(key) : notices.animateRemove(key);
    return Object.assign(close, { refresh: () => notices.refresh(key) });
  };

/** Short notices near the top of the window. */
export const Message = {
  info: notice('info'),
  success: notice('success'),
  error: notice('error'),
  warning: notice('warning'),
  none: notice('none'),
};
