import { getText } from '../lang';

/** Stands behind the words that say what couldn't be had. */
export const RetryLink = ({ onClick }: { onClick(): void }) => (
  <>
    {' '}
    <button type="button" className="panel-link-default" onClick={onClick}>
      {getText('button.retry', '重试')}
    </button>
  </>
);
