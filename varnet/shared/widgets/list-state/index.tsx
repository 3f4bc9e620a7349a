import './list-state.css';
import { Loading } from 'component-kit';
import { getText } from '../../lang';
import { RetryLink } from '../retry-link';
import { SvgIcon } from '../svg-icon';

interface ListStateProps {
  /** Absent while it loads. */
  icon?: string;
  text?: string;
  /** It couldn't be had, and can be asked for again. */
  retry?(): void;
}

/** Stands in place of what isn't there: yet, at all, or because the server couldn't be reached. */
export const ListState = ({ icon, text, retry }: ListStateProps) => (
  <div className="list-state" role={retry ? 'alert' : 'status'}>
    {icon ? <SvgIcon type={icon} /> : <Loading tip={text} />}
    {icon && text}
    {retry && <RetryLink onClick={retry} />}
  </div>
);

/** The server couldn't be reached, or had no answer. */
export const LoadFailed = ({ text, retry }: { text?: string; retry(): void }) => (
  <ListState
    icon="unplugged"
    text={text ?? getText('error.serverError', '连接服务器失败，请检查网络后重试')}
    retry={retry}
  />
);
