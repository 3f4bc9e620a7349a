import './spinner.css';
import { Loading } from 'component-kit';

/** Beside what is on its way. */
export const Spinner = () => <Loading size="small" wrapperClassName="msg-spinner" />;
