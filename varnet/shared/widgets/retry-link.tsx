import { getText } from '../lang';

/** A "try again" link behind an error text. */
export const RetryLink = ({ onClick }: { onClick(): void }) => (
  <>
    {' '}
    <button type="button" className="panel-link-default" onClick={onClick}>
      {getText('button.retry', '重试')}
    </button>
  </>
);
